import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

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

  device.fetch = async (url, init) => {
    const answer = await fetch(url, init);
    if (url.includes('get_pos_menu_snapshot')) {
      await sellOut();
      await expect.poll(status, SOON).toBe('out_of_stock');
    }
    return answer;
  };
  await menu.refresh();
  await expect.poll(status, SOON).toBe('out_of_stock');
});

it('reads a large menu without waiting for one page after the other', async () => {
  const { device, id, status, sellOut, watch } = await openMenu();
  await sellOut();
  let asked = 0;
  device.fetch = async (url, init) => {
    if (url.includes('/items?')) {
      asked += 1;
      await vi.waitUntil(() => asked >= 3, 5_000);
    }
    return fetch(url, init);
  };
  watch([...Array.from({ length: 300 }, () => crypto.randomUUID()), id]);
  await expect.poll(status, SOON).toBe('out_of_stock');
});
