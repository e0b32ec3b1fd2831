export const MENU_SCHEMA_VERSION = 7;
export const TAX_CATEGORIES = ['standard', 'reduced', 'zero', 'exempt'] as const;

export type TaxCategory = (typeof TAX_CATEGORIES)[number];
export type ItemStatus = 'active' | 'out_of_stock' | 'disabled';
export type KeywordPlacement = 'prepend' | 'standalone' | 'append';

type Titled = { id: string; title: string };
type Positioned = { position: number };
type Placement = Positioned & { is_active: boolean };

export type MenuRestaurant = {
  id: string;
  timezone: string;
  tax_name: string;
  tax_abbreviation: string;
  /** Percent. */
  standard_tax_rate: number;
  reduced_tax_rate: number;
  tax_inclusive_pricing: boolean;
  service_charge_pos?: { type: 'amount' | 'percentage'; rate: number; amount: number } | null;
  /** The flat columns stand in when `service_charge_pos` is missing. */
  service_charge_type?: 'amount' | 'percentage' | null;
  service_charge_rate?: number | null;
  service_charge_amount?: number | null;
};

/** Weekdays run from 1 (Monday) to 7; times are restaurant-local HH:MM, seconds may follow. */
export type MenuSchedule = { menu_id: string; day_of_week: number; start_time: string; end_time: string };

export type MenuItemRow = Titled & {
  status: ItemStatus;
  color_hex: string | null;
  pos_dark_bevel: number | null;
  pos_light_bevel: number | null;
  price_cents: number;
  has_variable_pricing: boolean;
  tax_category: TaxCategory;
  prep_time_minutes: number | null;
  stock_quantity: number | null;
};

export type ModifierGroupRow = Titled & {
  description: string | null;
  is_required: boolean;
  is_included: boolean;
  min_selections: number;
  max_selections: number | null;
  allow_multiple_per_modifier: boolean | null;
  include_keywords_in_prep: boolean | null;
  collapse_modifiers: boolean | null;
  disable_variations: boolean | null;
};

export type ModifierRow = Titled & {
  price_cents: number;
  status: ItemStatus;
  tracks_inventory: boolean;
  stock_quantity: number | null;
  /** The menu item that the modifier stands for. */
  source_item_id: string | null;
};

type TweakRow = Positioned & {
  id: string;
  organization_id: string;
  tweak_group_id: string;
  label: string;
  placement: KeywordPlacement;
  color_hex: string | null;
  price_cents: number;
  pricing_mode: string;
};

/** A restaurant's whole menu, in the backend's own rows. Columns that the app does not read ride along. */
export type MenuSnapshot = {
  schemaVersion: typeof MENU_SCHEMA_VERSION;
  syncedAt: string;
  restaurant: MenuRestaurant;

  catalogues: unknown[];
  menus: Titled[];
  catalogueMenus: (Placement & { id: string; menu_id: string })[];
  menuSchedules: MenuSchedule[];

  /** `image_url` holds a category icon key, not an address. */
  categories: (Titled & { image_url: string | null })[];
  catalogueCategories: (Placement & { catalogue_menu_id: string; category_id: string })[];
  legacyMenuCategories: (Placement & { menu_id: string; category_id: string })[];
  categoryItems: (Placement & { category_id: string; item_id: string })[];
  categorySubcategories: (Placement & { category_id: string; subcategory_id: string })[];
  subcategoryItems: (Placement & { subcategory_id: string; item_id: string })[];
  items: MenuItemRow[];

  variationGroups: Titled[];
  variations: (Titled & Positioned & { variation_group_id: string; price_adjustment_cents: number })[];
  itemVariationGroups: (Positioned & { item_id: string; variation_group_id: string })[];
  itemVariations: (Titled &
    Positioned & {
      item_id: string;
      variation_group_id: string;
      source_variation_id: string | null;
      price_cents: number;
    })[];
  itemVariationPrices: { item_id: string; variation_id: string; price_cents: number }[];

  modifierGroups: ModifierGroupRow[];
  modifiers: ModifierRow[];
  itemModifierGroups: (Positioned & { item_id: string; modifier_group_id: string })[];
  modifierGroupModifiers: (Positioned & {
    id: string;
    modifier_group_id: string;
    modifier_id: string;
    is_bundle_included: boolean;
    is_free: boolean;
  })[];
  modifierVariationPrices: { modifier_id: string; variation_id: string; price_cents: number }[];
  itemVariationModifierPrices: { item_variation_id: string; modifier_id: string; price_cents: number }[];

  /** Staff know tweak groups as "Quick modify" groups, and tweaks as their keywords. */
  tweakGroups: (Titled & { organization_id: string })[];
  tweaks: TweakRow[];
  itemTweakGroups: (Positioned & { item_id: string; tweak_group_id: string })[];
  tweakGroupModifiers: (Positioned & { tweak_group_id: string; modifier_id: string })[];
  tweakGroupModifierGroups: (Positioned & { tweak_group_id: string; modifier_group_id: string })[];
};
