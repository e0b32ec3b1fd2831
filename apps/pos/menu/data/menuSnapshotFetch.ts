import { getSupabaseClient } from '@/backend/client';
import { readInPages } from '@/backend/readInPages';
import { answerOf, callRpc } from '@/backend/rpc';
import { indexById } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { MENU_SCHEMA_VERSION, type MenuSnapshot, type ModifierGroupRow } from '../model/menuSnapshot';
import { isBaseMenuSnapshot, type TweakLists } from '../model/menuValidation';

interface TableRead {
  table: string;
  columns: string;
  /** The column that the ids are looked for in. */
  key: string;
  /** How a failure names what was being read. */
  what: string;
}

const READS = {
  groupSettings: {
    table: 'modifier_groups',
    columns: 'id, collapse_modifiers, disable_variations',
    key: 'id',
    what: 'modifier group display settings',
  },
  itemTweakGroups: {
    table: 'item_tweak_groups',
    columns: 'item_id, tweak_group_id, position',
    key: 'item_id',
    what: 'item Quick modify groups',
  },
  tweaks: {
    table: 'tweaks',
    columns:
      'id, organization_id, tweak_group_id, label, placement, color_hex, price_cents, pricing_mode, position',
    key: 'tweak_group_id',
    what: 'tweaks',
  },
  tweakGroups: {
    table: 'tweak_groups',
    columns: 'id, organization_id, title',
    key: 'id',
    what: 'Quick modify groups',
  },
  tweakGroupModifiers: {
    table: 'tweak_group_modifiers',
    columns: 'tweak_group_id, modifier_id, position',
    key: 'tweak_group_id',
    what: 'Quick modify modifiers',
  },
  tweakGroupModifierGroups: {
    table: 'tweak_group_modifier_groups',
    columns: 'tweak_group_id, modifier_group_id, position',
    key: 'tweak_group_id',
    what: 'Quick modify parent groups',
  },
} satisfies Record<string, TableRead>;

type Rows = TweakLists & {
  groupSettings: Pick<ModifierGroupRow, 'id' | 'collapse_modifiers' | 'disable_variations'>[];
};

const failedToFetch = (what: string) => (error: unknown) => {
  throw new Error(`Could not fetch ${what}: ${errorMessage(error)}`);
};

function readRows<List extends keyof Rows>(list: List, ids: string[]) {
  const { table, columns, key, what } = READS[list];
  const rows = readInPages(ids, async (page) => {
    const query = getSupabaseClient().from(table).select(columns).in(key, page);
    const answer = answerOf(columns.includes('position') ? query.order('position') : query);
    return (await answer) as Rows[List][number][];
  });
  return rows.catch(failedToFetch(what));
}

async function readTweakLists(itemIds: string[]): Promise<TweakLists> {
  const itemTweakGroups = await readRows('itemTweakGroups', itemIds);
  const groupIds = [...new Set(itemTweakGroups.map((row) => row.tweak_group_id))];
  const tweaks = readRows('tweaks', groupIds);
  const groups = readRows('tweakGroups', groupIds);
  const members = readRows('tweakGroupModifiers', groupIds);
  const parents = readRows('tweakGroupModifierGroups', groupIds);

  // All four end first, so the failure reported does not depend on which answer was quickest.
  await Promise.allSettled([tweaks, groups, members, parents]);
  return {
    itemTweakGroups,
    tweaks: await tweaks,
    tweakGroups: await groups,
    tweakGroupModifiers: await members,
    tweakGroupModifierGroups: await parents,
  };
}

const idsOf = (rows: { id: string }[]) => rows.map((row) => row.id);

/** Reads the whole menu from the backend. Touches no cache. */
export async function fetchMenuSnapshot(restaurantId: string): Promise<MenuSnapshot> {
  const base = await callRpc('get_pos_menu_snapshot', { p_restaurant_id: restaurantId }).catch(
    failedToFetch('the POS menu'),
  );
  if (!isBaseMenuSnapshot(base) || base.restaurant.id !== restaurantId) {
    throw new Error('Supabase returned an invalid POS menu snapshot.');
  }

  const settings = indexById(await readRows('groupSettings', idsOf(base.modifierGroups)));
  return {
    ...base,
    ...(await readTweakLists(idsOf(base.items))),
    schemaVersion: MENU_SCHEMA_VERSION,
    modifierGroups: base.modifierGroups.map((group) => ({
      ...group,
      collapse_modifiers: settings.get(group.id)?.collapse_modifiers ?? false,
      disable_variations: settings.get(group.id)?.disable_variations ?? false,
    })),
  };
}
