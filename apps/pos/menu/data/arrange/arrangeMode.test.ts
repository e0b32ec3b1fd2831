import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';

async function startApp(stored: Record<string, string> = {}) {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const device = await signedInDevice(restaurant);
  for (const [key, text] of Object.entries(stored)) device.keyValue.set(key + restaurant.restaurantId, text);
  const app = await device.start(async () => ({
    ...(await import('../liveMenu')),
    ...(await import('./arrangeMode')),
    ...(await import('../../model/menuViews')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  const menu = app.createLiveMenu(restaurant.restaurantId);
  const arrange = app.createArrangeMode(menu);
  await Promise.all([menu.refresh(), arrange.load()]);

  const categoryId = menu.state.get().snapshot!.categories.find(({ title }) => title === 'Starters')!.id;
  const listed = () => app.getItemViews(menu.state.get().snapshot!, categoryId, new Map());
  const open = () => arrange.openArrangeView(categoryId, listed(), listed()[0]!.id);
  return { restaurant, menu, arrange, listed, open, notices: app.noticeStore };
}

it('saves the arranged order, and a colour taken away, though an item has left the menu meanwhile', async () => {
  const { restaurant, menu, arrange, listed, open } = await startApp();
  open();
  const [gone, ...reversed] = listed()
    .map(({ id }) => id)
    .reverse() as [string, string, ...string[]];
  arrange.edit((current) => ({
    ...current,
    order: [gone, ...reversed],
    colors: new Map([[reversed[0], null]]),
  }));
  await restaurant.sql(`update items set status = 'disabled' where id = $1`, [gone]);
  await menu.refresh();

  expect(await arrange.saveArrangeView()).toBe(true);
  const shownAtOnce = listed();
  await menu.refresh();
  expect(listed()).toEqual(shownAtOnce);
  expect(listed().map(({ id }) => id)).toEqual(reversed);
  expect(listed()[0]!.colorHex).toBeNull();
});

it.each([
  ['korvel-arrange-draft:v1:', '{"categoryId":1}', ['Draft unavailable']],
  ['korvel-card-sizes:v1:', '{', []],
])('copes with rubbish under %s', async (key, text, titles) => {
  const { open, notices } = await startApp({ [key]: text });
  expect(open()).toBe(true);
  expect(notices.get().map(({ title }) => title)).toEqual(titles);
});
