/*
 * Builds menu data in memory for use without a backend: a whole snapshot from a written plan, and
 * single tab lines with nothing added to them. Ids are readable titles by default, so a line can
 * name its item directly.
 */
import { demoMenu } from '@local-backend/seed/menu/demoMenu';
import type { MenuPlan } from '@local-backend/seed/menu/menuPlan';
import { menuRows } from '@local-backend/seed/menu/menuRows';
import type { IdOf } from '@local-backend/seed/menu/menuTables';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { MENU_SCHEMA_VERSION, type MenuSnapshot } from '../model/menuSnapshot';

/** An item's id is its title, and an option's is "Group/Option". */
export const titleAsId: IdOf = (_kind, ...titles) => titles.join('/');

/**
 * Turns a name such as "tax_rates" into "taxRates".
 */
const camelCase = (name: string) => name.replace(/_(\w)/g, (_match, letter: string) => letter.toUpperCase());

/** A written menu as the app would hold it, without a backend. */
export function snapshotOf(plan: MenuPlan = demoMenu, id = titleAsId): MenuSnapshot {
  // Only the table names change case; the rows keep their own field names.
  const lists = Object.entries(menuRows(plan, id)).map(([table, rows]) => [camelCase(table), rows]);
  return {
    ...Object.fromEntries(lists),
    schemaVersion: MENU_SCHEMA_VERSION,
    syncedAt: '2026-06-12T11:30:00+00:00',
    restaurant: {
      id: 'restaurant',
      timezone: 'Europe/London',
      tax_name: 'Value Added Tax',
      tax_abbreviation: 'VAT',
      standard_tax_rate: 20,
      reduced_tax_rate: 5,
      tax_inclusive_pricing: true,
    },
  };
}

/**
 * The item id doubles as the title, in line with titleAsId. Two at 250 give a total of 500.
 */
export function plainLine(id: string, itemId: string, unitPriceMinor: number, quantity = 1): TabDraftItem {
  const totalMinor = unitPriceMinor * quantity;
  return {
    id,
    itemId,
    title: itemId,
    quantity,
    unitPriceMinor,
    totalMinor,
    variations: [],
    modifiers: [],
    note: null,
    tweaks: [],
  };
}
