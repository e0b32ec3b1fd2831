import { insertMenu } from '@local-backend/seed/menu/seedMenu';
import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { generatedMenu } from '@local-backend/testing/generatedMenu';
import Sqlite from 'better-sqlite3';
import { describe, expect, it, vi } from 'vitest';
import { type TestDevice, testDevice } from '@/platform/testing/testDevice';
import { buildConfigurableItems } from '../model/buildConfigurableItems';
import { isMenuSnapshot } from '../model/menuValidation';
import { snapshotOf } from '../testing/menuFixtures';

function launch(device: TestDevice, { session }: TestRestaurant) {
  return device.start(async () => {
    await (await import('@/backend/client')).getSupabaseClient().auth.setSession(session);
    return { ...(await import('./menuSnapshotSync')), ...(await import('./menuSnapshotStore')) };
  });
}

async function tillOf(only = ['menu']) {
  const restaurant = await createRestaurant({ only });
  const device = testDevice(restaurant.url);
  return { restaurant, device, id: restaurant.restaurantId, app: await launch(device, restaurant) };
}

function editCache(device: TestDevice, statement: string) {
  const cache = new Sqlite(device.databasePath('korvel-pos.db'));
  cache.exec(statement);
  cache.close();
}

describe('the menu', () => {
  it('arrives whole, with every list that the written menu has', async () => {
    const { app, id, restaurant } = await tillOf();
    const snapshot = await app.syncMenuSnapshot(id);

    expect(isMenuSnapshot(snapshot)).toBe(true);
    const { subcategories: _titles, ...lists } = snapshotOf() as unknown as Record<string, unknown>;
    for (const [list, rows] of Object.entries(lists)) {
      if (Array.isArray(rows)) expect(snapshot, list).toHaveProperty([list, 'length'], rows.length);
    }
    const meal = buildConfigurableItems(snapshot).get(restaurant.seeded.menu.items['Burger meal']!);
    expect(meal?.modifierGroups.at(-1)).toMatchObject({ collapseModifiers: true, disableVariations: true });
  });

  it('loses no row of a very large menu, and is closed to other restaurants', async () => {
    const { app, id, device, restaurant } = await tillOf([]);
    // As gateways do unless told otherwise.
    device.fetch = async (url, init) =>
      url.length > 8_000 ? new Response('URI Too Long', { status: 414 }) : fetch(url, init);
    const menu = generatedMenu(0);
    const quickGroups = Array.from({ length: 80 }, (_, n) => ({ ...menu.quickGroups![0]!, title: `${n}` }));
    const items = Array.from({ length: 1200 }, (_, n) => ({ title: `${n}`, price: 1, quick: [`${n % 80}`] }));
    await insertMenu(restaurant.sql, id, { ...menu, quickGroups, categories: [{ title: 'All', items }] });
    const { itemTweakGroups, tweakGroupModifiers } = await app.syncMenuSnapshot(id);
    expect([itemTweakGroups.length, tweakGroupModifiers.length]).toEqual([1200, 80 * 15]);

    const stranger = await createRestaurant({ only: [] });
    await expect(stranger.rpc('get_pos_menu_snapshot', { p_restaurant_id: id })).rejects.toThrow('access');
    expect((await stranger.client.from('items').select('id')).data).toEqual([]);
  });

  it.each([
    ['get_pos_menu_snapshot', 'the POS menu'],
    ['v1/modifier_groups', 'modifier group display settings'],
    ['v1/tweaks?', 'tweaks'],
  ])('is served from the cache after a restart while %s fails', async (path, what) => {
    const { app, id, device, restaurant } = await tillOf();
    const first = await app.syncMenuSnapshot(id);
    device.failRequests(path, Response.json({ code: 'XX000', message: 'Down.' }, { status: 400 }));

    const { cached, refresh } = await (await launch(device, restaurant)).getMenuSnapshotThenRefresh(id);
    expect(cached).toEqual(first);
    await expect(refresh).rejects.toThrow(`Could not fetch ${what}: Down.`);
  });

  it.each([
    ['is not JSON', `'{"items": ['`],
    ['is of an older schema', `json_set(payload, '$.schemaVersion', 6)`],
    ['lacks a tax category', `json_remove(payload, '$.items[0].tax_category')`],
  ])('ignores and replaces a cached copy that %s', async (_name, payload) => {
    const { app, id, device, restaurant } = await tillOf();
    await app.syncMenuSnapshot(id);
    editCache(device, `UPDATE menu_snapshots SET payload = ${payload}`);

    const { cached, refresh } = await (await launch(device, restaurant)).getMenuSnapshotThenRefresh(id);
    expect(cached).toBeNull();
    const fresh = await refresh;
    expect(await (await launch(device, restaurant)).loadMenuSnapshot(id)).toEqual(fresh);
  });

  it('still arrives when the cache is broken, and is written once the cache works again', async () => {
    const { app, id, device } = await tillOf();
    await app.loadMenuSnapshot(id);
    editCache(device, 'ALTER TABLE menu_snapshots RENAME TO lost');
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const onCacheError = vi.fn();

    const fresh = await (await app.getMenuSnapshotThenRefresh(id, undefined, onCacheError)).refresh;
    expect(onCacheError).toHaveBeenCalledTimes(2);

    editCache(device, 'ALTER TABLE lost RENAME TO menu_snapshots');
    void app.saveMenuSnapshot(fresh);
    expect(await app.loadMenuSnapshot(id)).toBe(fresh);
  });
});
