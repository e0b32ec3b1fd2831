import { oncePerRecord, sumBy } from '@/lib/collections';
import {
  type ConfigurableItem,
  type ConfigurableModifierGroup,
  type ItemsById,
  isInStock,
  itemUsesQuickModifierOnlyFlow,
  type ModifierOption,
  preselectedOptions,
  requiredSelectionMinimum,
} from '@/menu/model/configurableItem';
import { joinSummary } from '@/tabs/model/summaries';
import type { NestedItem, TabDraftItemModifier } from '@/tabs/model/tabDraftItem';

const withoutVariations = oncePerRecord((item: ConfigurableItem) => ({ ...item, variationGroups: [] }));

/** The item behind an option, as the option offers it; null makes the option a plain modifier. */
export function modifierSourceItem(option: ModifierOption, itemsById: ItemsById): ConfigurableItem | null {
  const item = option.sourceItemId ? itemsById.get(option.sourceItemId) : undefined;
  if (!item) return null;
  return option.disableVariations && item.variationGroups.length > 0 ? withoutVariations(item) : item;
}

export function lineModifier(
  group: ConfigurableModifierGroup,
  option: ModifierOption,
  choice: Pick<TabDraftItemModifier, 'quantity' | 'unitPriceMinor' | 'nestedItem'>,
): TabDraftItemModifier {
  return {
    assignmentId: option.assignmentId,
    modifierId: option.modifierId,
    groupId: group.id,
    groupTitle: group.title,
    groupSubtitle: group.subtitle,
    includeKeywordsInPrep: group.includeKeywordsInPrep,
    modifierTitle: option.title,
    ...choice,
  };
}

/** The default nested items of the item's preselected options, by assignment id. */
export function initialNestedItems(item: ConfigurableItem, itemsById: ItemsById): Record<string, NestedItem> {
  const nestedItems: Record<string, NestedItem> = {};
  for (const option of item.modifierGroups.flatMap(preselectedOptions)) {
    const source = modifierSourceItem(option, itemsById);
    const nestedItem = source && defaultNestedItem(source, itemsById, [item.id]);
    if (nestedItem) nestedItems[option.assignmentId] = nestedItem;
  }
  return nestedItems;
}

/** Null when someone has to choose, or when the item leads back to one on the path. */
function defaultNestedItem(item: ConfigurableItem, itemsById: ItemsById, path: string[]): NestedItem | null {
  if (path.includes(item.id)) return null;

  const modifiers: TabDraftItemModifier[] = [];
  for (const group of itemUsesQuickModifierOnlyFlow(item) ? [] : item.modifierGroups) {
    const chosen = preselectedOptions(group);
    if (group.options.some(isInStock) && chosen.length < requiredSelectionMinimum(group)) return null;
    if (chosen.length > (group.maxSelections ?? Infinity)) return null;

    for (const option of chosen) {
      const source = modifierSourceItem(option, itemsById);
      const nestedItem = source && defaultNestedItem(source, itemsById, [...path, item.id]);
      if (source && !nestedItem) return null;
      modifiers.push(lineModifier(group, option, { quantity: 1, unitPriceMinor: 0, nestedItem }));
    }
  }

  const priceMinor = item.variationGroups[0]?.options[0]?.priceMinor ?? item.basePriceMinor;
  return {
    itemId: item.id,
    title: item.title,
    addonMinor:
      Math.max(0, priceMinor - item.basePriceMinor) + sumBy(modifiers, (m) => m.nestedItem?.addonMinor ?? 0),
    note: null,
    summary: joinSummary(modifiers.map((modifier) => `${modifier.groupTitle}: ${modifier.modifierTitle}`)),
    variations: item.variationGroups.flatMap(({ id, options: [first] }) =>
      first ? { variationGroupId: id, variationId: first.id } : [],
    ),
    modifiers,
    tweaks: [],
  };
}

/** Whether a stored configuration still meets its item's rules. Only one level is tested. */
export function isNestedItemComplete(
  nested: Pick<NestedItem, 'itemId' | 'variations' | 'modifiers'> | null | undefined,
  source: ConfigurableItem,
): boolean {
  if (nested?.itemId !== source.id) return false;

  const variationsChosen = source.variationGroups.every(
    ({ id, options }) => options.length === 0 || nested.variations.some((v) => v.variationGroupId === id),
  );
  const withinLimits = source.modifierGroups.every((group) => {
    // What has sold out or left the menu since counts too, for it has been ordered.
    const count = sumBy(nested.modifiers, (m) => (m.groupId === group.id ? m.quantity : 0));
    // As when the item is sold by itself, a required group that is entirely sold out holds nothing up.
    const isMet = !group.options.some(isInStock) || count >= requiredSelectionMinimum(group);
    return isMet && count <= (group.maxSelections ?? Infinity);
  });
  return variationsChosen && withinLimits;
}
