import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

it('saves what was changed here, and leaves what another till has saved meanwhile', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'delivery'] });
  async function openSettings(deviceId: string) {
    const device = await signedInDevice(restaurant, { deviceId });
    const { createSettingsEditor } = await device.start(() => import('./settingsEditor'));
    const editor = createSettingsEditor(restaurant.restaurantId);
    await editor.load();
    return editor;
  }
  const here = await openSettings('pos-here');
  const there = await openSettings('pos-there');
  there.edit({ is_manually_closed: true });
  await there.save();

  here.edit({ time_format: '12h' });
  await here.save();
  await there.load();
  for (const { state } of [here, there]) {
    expect(state.get().held?.settings).toMatchObject({ is_manually_closed: true, time_format: '12h' });
  }
});
