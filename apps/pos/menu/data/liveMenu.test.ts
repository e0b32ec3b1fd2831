import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { deferred } from '@/lib/deferred';

it.each(['edited on this till', 'reloaded'])(
  'keeps a price that was %s during a load that had read the old one',
  async (how) => {
    const restaurant = await createRestaurant({ only: ['team', 'menu'] });
    const { restaurantId } = restaurant;
    const device = await signedInDevice(restaurant);
    const app = await device.start(async () => ({
      ...(await import('./liveMenu')),
      ...(await import('./posItemAdmin')),
      ...(await import('../model/itemEdit')),
    }));
    const menu = app.createLiveMenu(restaurantId);
    await menu.refresh();
    const { id } = menu.state.get().snapshot!.items[0]!;

    const [held, released] = [deferred(), deferred()];
    device.fetch = async (url, init) => {
      const answer = await fetch(url, init);
      if (!url.includes('get_pos_menu_snapshot')) return answer;
      device.fetch = fetch;
      held.resolve();
      await released.promise;
      return answer;
    };
    const slowLoad = menu.refresh();
    await held.promise;
    const row = await app.updatePosItemDetails(restaurantId, id, 'price', '4321');
    if (how === 'reloaded') await menu.refresh();
    else menu.edit((snapshot) => app.withEditedItem(snapshot, row));
    released.resolve();
    await slowLoad;
    expect(menu.state.get().snapshot!.items.find((item) => item.id === id)!.price_cents).toBe(4321);
  },
);
