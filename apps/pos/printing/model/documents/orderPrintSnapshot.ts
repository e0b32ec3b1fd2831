import type { ItemsById } from '@/menu/model/configurableItem';
import type { Tab } from '@/tabs/model/tab';
import type { NestedItem, TabDraftItem } from '@/tabs/model/tabDraftItem';
import { printedLine, type VariationNames } from './configurationRows';
import { fulfillmentWords } from './fulfillmentWords';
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

const namesIn =
  (menu: ItemsById): VariationNames =>
  ({ variationGroupId, variationId }, itemId) => {
    const group = menu.get(itemId)?.variationGroups.find(({ id }) => id === variationGroupId);
    return { title: group?.options.find(({ id }) => id === variationId)?.title, groupTitle: group?.title };
  };

function plainDetailLines(item: TabDraftItem | NestedItem, level = 1): string[] {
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
  const tooDeep = 'Item nesting is too deep to print safely.';
  return {
    ...printedLine(item, { currency, namesOf: namesIn(menu), isNamed: true, tooDeep }),
    total: item.totalMinor,
    expedited: item.expedited ?? false,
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
