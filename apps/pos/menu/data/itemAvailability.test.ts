import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it, onTestFinished } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

const SOON = { timeout: 10_000 };

it('keeps an item sold out when a menu that was fetched before it sold out arrives', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const device = await signedInDevice(restaurant);
  const app = await device.start(async () => ({
    ...(await import('./liveMenu')),
    ...(await import('./itemAvailability')),
  }));
  const menu = app.createLiveMenu(restaurant.restaurantId);
  await menu.refresh();

  const id = restaurant.seeded.menu.items.Burrata!;
  const status = () => menu.state.get().snapshot!.items.find((item) => item.id === id)!.status;
  onTestFinished(app.createItemAvailability(menu).watch([id]));

  device.fetch = async (url, init) => {
    const answer = await fetch(url, init);
    if (url.includes('get_pos_menu_snapshot')) {
      await restaurant.sql(`update items set status = 'out_of_stock' where id = $1`, [id]);
      await expect.poll(status, SOON).toBe('out_of_stock');
    }
    return answer;
  };
  await menu.refresh();
  await expect.poll(status, SOON).toBe('out_of_stock');
});
