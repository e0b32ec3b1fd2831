import { storedConfiguration } from '@/item-config/model/storedConfiguration';
import { type LooseRecord, objects, text, wholeNumber } from '@/lib/looseValues';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { printedLine, type VariationNames } from './configurationRows';
import type { OrderPrintItem } from './printDocument';

/** What a feed says about the orders in it. */
export type FeedLookups = Omit<KitchenFeed, 'orders'>;

export const integer = (value: unknown): number => wholeNumber(value) ?? 0;

const namesIn =
  ({ variations, groups }: FeedLookups): VariationNames =>
  ({ variationId, variationGroupId, variationTitle, groupTitle }) => {
    const variation = variations.find(({ id }) => id === variationId);
    const groupId = variationGroupId || variation?.variation_group_id;
    return {
      title: variationTitle || variation?.title,
      groupTitle: groupTitle || groups.find(({ id }) => id === groupId)?.title,
    };
  };

/** Whether staff took the order at a till. */
export const isOfTill = (row: LooseRecord) =>
  row.order_source !== 'storefront' && text(row.pos_tab_id) !== '';

export function onlineOrderItems(row: LooseRecord, feed: FeedLookups): OrderPrintItem[] {
  const printing = {
    currency: text(row.currency),
    namesOf: namesIn(feed),
    isNamed: isOfTill(row),
    tooDeep: 'Online order nesting is too deep to print.',
  };
  return objects(row.order_items)
    .sort((a, b) => integer(a.position) - integer(b.position))
    .map((item) => {
      const configuration = storedConfiguration(item.configuration_snapshot);
      const line = { ...configuration, title: text(item.title_snapshot), quantity: integer(item.quantity) };
      return {
        ...printedLine(line, printing),
        total: integer(item.line_total_amount),
        expedited: configuration.expedited === true,
        details: [],
      };
    });
}
