import type { ItemsById } from '@/menu/model/configurableItem';
import type { Tab } from '@/tabs/model/tab';
import type { NestedItem, TabDraftItem, TabDraftItemModifier } from '@/tabs/model/tabDraftItem';
import { MAX_ROW_DEPTH } from '../receipt/receiptRow';
import { itemDetailRows, type PrintedConfiguration, type PrintedModifier } from './configurationRows';
import { fulfillmentWords } from './fulfillmentWords';
import { alreadyNamed, missingVariation, titleWithVariations } from './itemTitles';
import type { OrderPrintItem, OrderPrintSnapshot } from './printDocument';

export type OrderPrintInput = Pick<
  OrderPrintSnapshot,
  | 'restaurantId'
  | 'restaurantName'
  | 'restaurantCallsign'
  | 'merchantAddress'
  | 'timezone'
  | 'staffName'
  | 'note'
  | 'isTest'
  | 'subtotal'
  | 'deliveryFee'
  | 'taxLabel'
> & { tab: Tab; items: readonly TabDraftItem[]; configurableItems: ItemsById };

type Configured = TabDraftItem | NestedItem;

function printableTitle(
  title: string,
  { itemId, variations }: Configured,
  menu: ItemsById,
  missing = missingVariation,
): string {
  const titles = variations.map(({ variationGroupId, variationId }) => {
    const group = menu.get(itemId)?.variationGroups.find(({ id }) => id === variationGroupId);
    return group?.options.find(({ id }) => id === variationId)?.title ?? missing(group?.title);
  });
  return titleWithVariations(title, titles);
}

function printedModifier(modifier: TabDraftItemModifier, menu: ItemsById, depth: number): PrintedModifier {
  const { nestedItem, modifierTitle } = modifier;
  return {
    groupKey: modifier.groupId || modifier.groupTitle,
    groupHeading: [modifier.groupTitle.trim(), modifier.groupSubtitle?.trim()].filter(Boolean).join(' '),
    showsGroupInKitchen: modifier.includeKeywordsInPrep !== false,
    name: nestedItem ? printableTitle(nestedItem.title || modifierTitle, nestedItem, menu) : modifierTitle,
    quantity: modifier.quantity,
    unitPriceMinor: modifier.unitPriceMinor || 0,
    nested: nestedItem
      ? { ...printedConfiguration(nestedItem, menu, depth + 1), addonMinor: nestedItem.addonMinor || 0 }
      : undefined,
  };
}

function printedConfiguration(item: Configured, menu: ItemsById, depth: number): PrintedConfiguration {
  if (depth > MAX_ROW_DEPTH) throw new Error('Item nesting is too deep to print safely.');
  return {
    tweaks: item.tweaks,
    modifiers: item.modifiers.map((modifier) => printedModifier(modifier, menu, depth)),
    note: item.note ?? '',
  };
}

function plainDetailLines(item: Configured, level = 1): string[] {
  return [
    ...item.tweaks.map((tweak) => `  ${tweak.text}`),
    ...('summary' in item ? [`  ${item.summary}`] : []),
    ...item.modifiers.flatMap(({ quantity, modifierTitle, nestedItem }) => [
      `${'  '.repeat(level)}${quantity} x ${modifierTitle}`,
      ...(nestedItem ? plainDetailLines(nestedItem, level + 1) : []),
    ]),
    ...(item.note ? [`  NOTE: ${item.note}`] : []),
  ];
}

function printItem(item: TabDraftItem, menu: ItemsById, currency: string): OrderPrintItem {
  return {
    quantity: item.quantity,
    title: printableTitle(item.title, item, menu, alreadyNamed),
    total: item.totalMinor,
    expedited: item.expedited ?? false,
    ...itemDetailRows(printedConfiguration(item, menu, 1), item.quantity, currency),
    details: plainDetailLines(item),
  };
}

export const printedNamesOf = (tab: Tab) => ({
  tabNumber: tab.sessionTicketNumber ?? tab.tabNumber,
  tabLabel: tab.displayName || `Tab ${tab.tabNumber}`,
});

/** Freezes a tab, so that what prints later does not depend on the menu or the tab as they are then. */
export function orderPrintSnapshot(input: OrderPrintInput): OrderPrintSnapshot {
  const { tab, items, configurableItems, ...copied } = input;
  return {
    ...copied,
    placedAt: tab.openedAt,
    tabId: tab.id,
    ...printedNamesOf(tab),
    fulfillment: fulfillmentWords[tab.fulfillmentType],
    delivery: tab.deliveryDetails ? { ...tab.deliveryDetails } : undefined,
    currency: tab.currency,
    items: items.map((item) => printItem(item, configurableItems, tab.currency)),
    ...(tab.mayHaveTicket && { mayBeSecondTicket: true }),
  };
}
