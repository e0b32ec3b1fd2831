import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';

const SOON = { timeout: 10_000 };

async function openMenu() {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const device = await signedInDevice(restaurant);
  const app = await device.start(async () => ({
    ...(await import('./liveMenu')),
    ...(await import('./itemAvailability')),
  }));
  const menu = app.createLiveMenu(restaurant.restaurantId);
  await menu.refresh();
  const id = restaurant.seeded.menu.items.Burrata!;
  return {
    restaurant,
    device,
    menu,
    id,
    status: () => menu.state.get().snapshot!.items.find((item) => item.id === id)!.status,
    sellOut: () => restaurant.sql(`update items set status = 'out_of_stock' where id = $1`, [id]),
    watch: (ids: string[]) => onTestFinished(app.createItemAvailability(menu).watch(ids)),
  };
}

it('keeps an item sold out when a menu that was fetched before it sold out arrives', async () => {
  const { device, menu, id, status, sellOut, watch } = await openMenu();
  watch([id]);

  const earlier = device.holdNextAnswer('get_pos_menu_snapshot');
  const refresh = menu.refresh();
  await earlier.held;
  await sellOut();
  await expect.poll(status, SOON).toBe('out_of_stock');
  earlier.release();
  await refresh;
  await expect.poll(status, SOON).toBe('out_of_stock');
});

it('reads a large menu without waiting for one page after the other', async () => {
  const { device, id, status, sellOut, watch } = await openMenu();
  await sellOut();
  const pages = device.recordRequests('/items?');
  device.beforeRequests('/items?', () => vi.waitUntil(() => pages.length >= 3, 5_000));
  watch([...Array.from({ length: 300 }, () => crypto.randomUUID()), id]);
  await expect.poll(status, SOON).toBe('out_of_stock');
});
