import type { KeywordPlacement } from './menuSnapshot';

export type VariationOption = {
  id: string;
  sourceVariationId: string | null;
  title: string;
  /** The whole item price with this variation, not a surcharge. */
  priceMinor: number;
};

export type ConfigurableVariationGroup = { id: string; title: string; options: VariationOption[] };

export type ModifierOption = {
  /** The modifier's place in one group; selections are keyed by it. */
  assignmentId: string;
  modifierId: string;
  title: string;
  priceMinor: number;
  sourceGroupId: string | null;
  sourceGroupTitle: string | null;
  /** The menu item that the option stands for. */
  sourceItemId: string | null;
  isBundleIncluded: boolean;
  isFree: boolean;
  /** The item behind the option is offered without its variations. */
  disableVariations?: boolean;
  status: 'active' | 'out_of_stock';
  /** The option's price under a shared variation or one of the item's own, by variation id. */
  variationPrices: Record<string, number>;
};

export type ConfigurableModifierGroup = {
  id: string;
  title: string;
  subtitle: string | null;
  collapseModifiers: boolean;
  disableVariations: boolean;
  isRequired: boolean;
  minSelections: number;
  maxSelections: number | null;
  /** Every in-stock option is selected from the start, at no charge. */
  isIncluded: boolean;
  allowMultiplePerModifier: boolean;
  includeKeywordsInPrep: boolean;
  options: ModifierOption[];
};

export type TweakKeyword = {
  id: string;
  label: string;
  placement: KeywordPlacement;
  colorHex: string | null;
  priceMinor: number;
  /** "additional_cost", "eliminate_modifier_cost"; any other charges the modifier's price alone. */
  pricingMode: string;
};

export type TweakGroup = { id: string; title: string; keywords: TweakKeyword[]; modifiers: ModifierOption[] };

/** One menu item with everything that can be chosen on it. */
export type ConfigurableItem = {
  id: string;
  title: string;
  /** The lowest variation price, or the item's own price without variations. */
  basePriceMinor: number;
  prepTimeMinutes: number | null;
  stockQuantity: number | null;
  variationGroups: ConfigurableVariationGroup[];
  modifierGroups: ConfigurableModifierGroup[];
  tweakGroups: TweakGroup[];
};

export type ItemsById = Pick<ReadonlyMap<string, ConfigurableItem>, 'get'>;

export function isInStock(option: ModifierOption): boolean {
  return option.status !== 'out_of_stock';
}

export function requiredSelectionMinimum(group: ConfigurableModifierGroup): number {
  return group.isRequired ? Math.max(group.minSelections, 1) : 0;
}

export function isSingleChoiceGroup(group: ConfigurableModifierGroup): boolean {
  return !group.isIncluded && group.minSelections <= 1 && group.maxSelections === 1;
}

export function itemNeedsConfiguration(item: ConfigurableItem): boolean {
  return item.variationGroups.length > 0 || item.modifierGroups.length > 0;
}

export function itemNeedsRequiredConfiguration(item: ConfigurableItem): boolean {
  return item.modifierGroups.some((group) => requiredSelectionMinimum(group) > 0);
}

export function itemUsesQuickModifierFirstFlow(item: ConfigurableItem): boolean {
  return (
    item.tweakGroups.length > 0 &&
    !item.modifierGroups.some((group) => group.options.some((option) => option.isBundleIncluded))
  );
}

export function itemUsesQuickModifierOnlyFlow(item: ConfigurableItem): boolean {
  return itemUsesQuickModifierFirstFlow(item) && !itemNeedsRequiredConfiguration(item);
}

/** The options that are selected before anyone chooses. */
export function preselectedOptions(group: ConfigurableModifierGroup): ModifierOption[] {
  return group.isIncluded ? group.options.filter(isInStock) : [];
}
