import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { type TimeField, withTime } from '../model/settings/deliveryAvailability';
import { type RateField, withTypedRate } from '../model/settings/pricingDraft';
import type { SettingsEditor } from './settingsEditor';

async function twoTills() {
  const restaurant = await createRestaurant({ only: ['team', 'delivery'] });
  async function openSettings(deviceId: string) {
    const device = await signedInDevice(restaurant, { deviceId });
    const { createSettingsEditor, noticeStore } = await device.startUnlocked(async () => ({
      ...(await import('./settingsEditor')),
      ...(await import('@/ui/notices/showNotices')),
    }));
    const editor = createSettingsEditor(restaurant.restaurantId);
    await editor.load();
    return { editor, device, noticeStore };
  }
  return [await openSettings('pos-here'), await openSettings('pos-there')] as const;
}

it('undoes nothing that another till saves while its own save is on its way', async () => {
  const [here, there] = await twoTills();
  here.device.fetch = async (url, init) => {
    if (init?.method === 'POST') await there.editor.save();
    return fetch(url, init);
  };
  there.editor.edit({ is_manually_closed: true });
  here.editor.edit({ time_format: '12h' });
  await here.editor.save();
  expect(here.editor.state.get()).toMatchObject({
    saved: true,
    held: { settings: { is_manually_closed: true, time_format: '12h' } },
  });
});

it('tells staff who have gone elsewhere that the store is still open, until it is closed after all', async () => {
  const [{ editor, device, noticeStore }] = await twoTills();
  editor.edit({ is_manually_closed: true });
  device.online.set(false);
  await editor.save();
  expect(noticeStore.get()).toEqual([]);
  const saving = editor.save();
  editor.leave();
  await saving;
  expect(noticeStore.get()).toMatchObject([{ title: 'Delivery settings not saved', lasting: true }]);
  device.online.set(true);
  await editor.save();
  expect(noticeStore.get()).toEqual([]);
});

it('shows staff who left without saving that the store is still open', async () => {
  const [{ editor, noticeStore }] = await twoTills();
  editor.leave();
  expect(noticeStore.get()).toEqual([]);
  editor.edit({ is_manually_closed: true });
  editor.leave();
  expect(noticeStore.get()).toMatchObject([{ title: 'Delivery settings not saved' }]);
  await editor.load();
  expect(editor.state.get()).toMatchObject({ held: { settings: { is_manually_closed: false } } });
});

it('saves a switch that staff turn back after a save whose answer was lost', async () => {
  const [{ editor, device }, there] = await twoTills();
  there.editor.edit({ pickup_enabled: false });
  await there.editor.save();
  device.fetch = async (url, init) => {
    const answer = await fetch(url, init);
    if (init?.method === 'POST') throw new TypeError('Network request failed');
    return answer;
  };
  editor.edit({ is_manually_closed: true, time_format: '12h' });
  await editor.save();
  device.fetch = fetch;
  editor.edit({ is_manually_closed: false });
  await editor.save();
  expect(editor.state.get()).toMatchObject({
    saved: true,
    held: { settings: { is_manually_closed: false, time_format: '12h', pickup_enabled: false } },
  });
});

it('saves what was changed here, and leaves what another till has saved meanwhile', async () => {
  function changeDay({ state, edit }: SettingsEditor, day: number, field: TimeField, time: string) {
    const schedule = state.get().held?.settings.pickup_schedule ?? [];
    edit({ pickup_schedule: withTime(schedule, day, field, time) });
  }
  function priceRate({ state, editPricing }: SettingsEditor, field: RateField, price: string) {
    const draft = state.get().held?.draft;
    if (draft) editPricing(withTypedRate(draft, field, price));
  }
  const [{ editor: here }, { editor: there }] = await twoTills();
  there.edit({ is_manually_closed: true });
  changeDay(there, 1, 'start_time', '11:00');
  changeDay(there, 2, 'end_time', '15:00');
  priceRate(there, 'base_fee_minor', '6');
  await there.save();

  here.edit({ time_format: '12h' });
  changeDay(here, 1, 'end_time', '16:00');
  changeDay(here, 3, 'start_time', '10:00');
  priceRate(here, 'included_miles', '2');
  await here.save();
  await there.load();
  for (const { state } of [here, there]) {
    const { settings, draft } = state.get().held ?? {};
    expect(settings).toMatchObject({ is_manually_closed: true, time_format: '12h' });
    expect(settings?.pickup_schedule.slice(0, 3).map((day) => [day.start_time, day.end_time])).toEqual([
      ['11:00', '16:00'],
      ['08:00', '15:00'],
      ['10:00', '23:30'],
    ]);
    expect(draft?.rates).toMatchObject({ base_fee_minor: '6.00', included_miles: '2' });
  }
});
