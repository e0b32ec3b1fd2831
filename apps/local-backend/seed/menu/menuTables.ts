/** In an order that lets each table be filled after those it refers to. */
export const MENU_TABLES = [
  'catalogues',
  'menus',
  'catalogue_menus',
  'menu_schedules',
  'categories',
  'catalogue_categories',
  'legacy_menu_categories',
  'subcategories',
  'category_subcategories',
  'items',
  'category_items',
  'subcategory_items',
  'variation_groups',
  'variations',
  'item_variation_groups',
  'item_variations',
  'item_variation_prices',
  'modifier_groups',
  'modifiers',
  'modifier_group_modifiers',
  'item_modifier_groups',
  'modifier_variation_prices',
  'item_variation_modifier_prices',
  'tweak_groups',
  'tweaks',
  'tweak_group_modifiers',
  'tweak_group_modifier_groups',
  'item_tweak_groups',
] as const;

export type MenuRows = Record<(typeof MENU_TABLES)[number], Record<string, unknown>[]>;

export type IdKind =
  | 'catalogue'
  | 'menu'
  | 'catalogueMenu'
  | 'category'
  | 'subcategory'
  | 'item'
  | 'variationGroup'
  | 'variation'
  | 'itemVariation'
  | 'group'
  | 'modifier'
  | 'option'
  | 'quickGroup'
  | 'keyword';

/** Gives the same id whenever it is asked for the same thing, named by its titles from the outside in. */
export type IdOf = (kind: IdKind, ...titles: string[]) => string;

/** The rows being written, and the ids that tie them together. */
export interface MenuDraft {
  rows: MenuRows;
  id: IdOf;
}
