// A menu as a person would write it down. Everything refers to everything else by title; prices are in pence.

export interface ItemVariationsPlan {
  group: string;
  /** The item's own variations, with their whole prices, in place of the group's. */
  own?: Record<string, number>;
  /** Whole prices for some of the group's shared variations. */
  prices?: Record<string, number>;
  /** What modifiers cost under the item's own variations: variation, then modifier. */
  modifierPrices?: Record<string, Record<string, number>>;
}

export interface ItemPlan {
  title: string;
  price: number;
  color?: string;
  status?: 'out_of_stock' | 'disabled';
  tax?: 'reduced' | 'zero' | 'exempt';
  prepMinutes?: number;
  stock?: number;
  variations?: ItemVariationsPlan[];
  groups?: string[];
  quick?: string[];
}

export interface CategoryPlan {
  title: string;
  icon?: string;
  /** A title alone places an item that another category describes. */
  items: (ItemPlan | string)[];
  subcategories?: Record<string, ItemPlan[]>;
}

/** A modifier is described by the first group that lists it. */
export interface OptionPlan {
  title: string;
  price?: number;
  /** The option stands for the menu item of the same title. */
  isItem?: boolean;
  soldOut?: boolean;
  bundled?: boolean;
  /** Its price under shared variations: variation group, then variation. */
  prices?: Record<string, Record<string, number>>;
}

export interface ModifierGroupPlan {
  title: string;
  /** Above 0 makes the group required. */
  min?: number;
  max?: number;
  included?: boolean;
  /** An option can be chosen more than once. */
  multiple?: boolean;
  collapsed?: boolean;
  withoutVariations?: boolean;
  hideTitleInKitchen?: boolean;
  options: OptionPlan[];
}

export interface KeywordPlan {
  label: string;
  placement: 'prepend' | 'standalone' | 'append';
  color?: string;
  /** Added to the modifier's price. */
  surcharge?: number;
  /** Waives the modifier's price. */
  free?: boolean;
}

export interface QuickGroupPlan {
  title: string;
  keywords: KeywordPlan[];
  /** Modifier groups, whose options the keywords apply to. */
  groups: string[];
}

export interface MenuPlan {
  menus?: { title: string; categories: string[]; hours?: { days: number[]; from: string; to: string }[] }[];
  categories: CategoryPlan[];
  /** Each group's shared variations, with what they add to an item's price. */
  variationGroups?: Record<string, Record<string, number>>;
  modifierGroups?: ModifierGroupPlan[];
  quickGroups?: QuickGroupPlan[];
}
