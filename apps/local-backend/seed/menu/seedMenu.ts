/*
 * Stores the demo menu and the marketing campaigns that go with it. insertMenu builds all rows
 * first and then inserts them table by table, while seedMenu passes one id source to both the menu
 * and the campaigns, so that a campaign naming a menu entry gets the id that was stored.
 */
import { randomUUID } from 'node:crypto';
import type { Sql } from '../../gateway/database/sql';
import type { SeedContext } from '../context';
import { demoCampaigns } from './demoCampaigns';
import { demoMenu } from './demoMenu';
import type { MenuPlan } from './menuPlan';
import { menuRows } from './menuRows';
import { type IdOf, MENU_TABLES } from './menuTables';

/**
 * Ids last as long as the returned function: two calls of freshIds share nothing. The JSON key
 * keeps the parts of a name apart, so 'a', 'b c' and 'a b', 'c' stay different.
 */
function freshIds(): IdOf {
  const ids = new Map<string, string>();
  return (...name) => {
    const key = JSON.stringify(name);
    const id = ids.get(key) ?? randomUUID();
    ids.set(key, id);
    return id;
  };
}

/** Stores a written menu, and answers the ids of its items by title. */
export async function insertMenu(sql: Sql, restaurantId: string, plan: MenuPlan, id = freshIds()) {
  const rows = menuRows(plan, id);
  // One table at a time, in the listed order, so that referenced rows are there first.
  for (const table of MENU_TABLES) await sql.insert(table, rows[table], { restaurant_id: restaurantId });
  for (const table of ['tweak_groups', 'tweaks']) {
    await sql(
      `update ${table} set organization_id = (select organization_id from restaurants where id = $1)
       where restaurant_id = $1`,
      [restaurantId],
    );
  }
  return Object.fromEntries(rows.items.map((item) => [item.title, item.id])) as Record<string, string>;
}

export async function seedMenu({ sql, restaurantId }: SeedContext) {
  const id = freshIds();
  const items = await insertMenu(sql, restaurantId, demoMenu, id);

  // Campaigns are listed oldest first, so each is dated a day after the one before.
  for (const [day, configuration] of demoCampaigns(id).entries()) {
    // Day 0 is dated 30 days back, day 1 is 29 days back, and so on, by the restaurant's own
    // clock.
    await sql(
      `insert into marketing_campaigns (restaurant_id, currency, configuration, created_at)
       select id, currency, $2, private.now(id) - make_interval(days => 30 - $3) from restaurants where id = $1`,
      [restaurantId, configuration, day],
    );
  }
  return { items };
}
