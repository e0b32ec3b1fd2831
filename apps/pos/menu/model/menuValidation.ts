import { isRecord } from '@/lib/json';
import { MENU_SCHEMA_VERSION, type MenuSnapshot, TAX_CATEGORIES } from './menuSnapshot';

const BASE_SCHEMA_VERSION = 1;
const BASE_LISTS = [
  'catalogues',
  'menus',
  'categories',
  'items',
  'modifierGroups',
  'modifiers',
  'variationGroups',
  'variations',
] as const;
const TWEAK_LISTS = [
  'itemTweakGroups',
  'tweakGroups',
  'tweaks',
  'tweakGroupModifiers',
  'tweakGroupModifierGroups',
] as const;

export type TweakLists = Pick<MenuSnapshot, (typeof TWEAK_LISTS)[number]>;

/** What the backend's function answers, before the quick modifiers are read and added. */
export type BaseMenuSnapshot = Omit<MenuSnapshot, 'schemaVersion' | keyof TweakLists>;

export function isBaseMenuSnapshot(value: unknown): value is BaseMenuSnapshot {
  return (
    isRecord(value) &&
    value.schemaVersion === BASE_SCHEMA_VERSION &&
    typeof value.syncedAt === 'string' &&
    isRecord(value.restaurant) &&
    typeof value.restaurant.id === 'string' &&
    BASE_LISTS.every((list) => Array.isArray(value[list]))
  );
}

function hasTaxSettings(restaurant: unknown): boolean {
  return (
    isRecord(restaurant) &&
    typeof restaurant.id === 'string' &&
    typeof restaurant.standard_tax_rate === 'number' &&
    typeof restaurant.reduced_tax_rate === 'number' &&
    typeof restaurant.tax_inclusive_pricing === 'boolean' &&
    typeof restaurant.tax_name === 'string' &&
    typeof restaurant.tax_abbreviation === 'string'
  );
}

const hasTaxCategory = (item: unknown) =>
  isRecord(item) && TAX_CATEGORIES.some((category) => category === item.tax_category);

/** Whether a stored record, perhaps of an older app, is enough to price an order from. */
export function isMenuSnapshot(value: unknown): value is MenuSnapshot {
  return (
    isRecord(value) &&
    value.schemaVersion === MENU_SCHEMA_VERSION &&
    hasTaxSettings(value.restaurant) &&
    Array.isArray(value.items) &&
    value.items.every(hasTaxCategory) &&
    TWEAK_LISTS.every((list) => Array.isArray(value[list]))
  );
}
