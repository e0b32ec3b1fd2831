import { storedPriceMinor, storedTweaks } from '@/item-config/model/storedTweaks';
import { type LooseRecord, object, objects, text, wholeNumber } from '@/lib/looseValues';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { MAX_ROW_DEPTH } from '../receipt/receiptRow';
import { itemDetailRows, type PrintedConfiguration, type PrintedModifier } from './configurationRows';
import { alreadyNamed, missingVariation, titleWithVariations } from './itemTitles';
import type { OrderPrintItem } from './printDocument';

/** What a feed says about the orders in it. */
export type FeedLookups = Omit<KitchenFeed, 'orders'>;

export const integer = (value: unknown): number => wholeNumber(value) ?? 0;

function variationTitle(selection: LooseRecord, feed: FeedLookups, missing: typeof missingVariation): string {
  const variation = feed.variations.find(({ id }) => id === selection.variationId);
  const title = text(selection.variationTitle) || variation?.title;
  if (title) return title;
  const groupId = text(selection.variationGroupId) || variation?.variation_group_id;
  return missing(text(selection.groupTitle) || feed.groups.find(({ id }) => id === groupId)?.title);
}

function printableTitle(
  title: string,
  configuration: LooseRecord,
  feed: FeedLookups,
  missing = missingVariation,
): string {
  const variations = objects(configuration.variations).map((selection) =>
    variationTitle(selection, feed, missing),
  );
  return titleWithVariations(title, variations);
}

function printedModifier(modifier: LooseRecord, feed: FeedLookups, depth: number): PrintedModifier {
  const nested = modifier.nestedItem ? object(modifier.nestedItem) : undefined;
  const title = text(modifier.modifierTitle);
  return {
    groupKey: text(modifier.groupId) || text(modifier.groupTitle),
    groupHeading: [text(modifier.groupTitle), text(modifier.groupSubtitle)].filter(Boolean).join(' '),
    showsGroupInKitchen: modifier.includeKeywordsInPrep !== false,
    name: nested ? printableTitle(text(nested.title) || title, nested, feed) : title,
    quantity: integer(modifier.quantity),
    unitPriceMinor: storedPriceMinor(modifier, 'unitPrice'),
    nested: nested && {
      ...printedConfiguration(nested, feed, depth + 1),
      addonMinor: storedPriceMinor(nested, 'addon'),
    },
  };
}

function printedConfiguration(stored: LooseRecord, feed: FeedLookups, depth: number): PrintedConfiguration {
  if (depth > MAX_ROW_DEPTH) throw new Error('Online order nesting is too deep to print.');
  return {
    tweaks: storedTweaks(stored.tweaks),
    modifiers: objects(stored.modifiers).map((modifier) => printedModifier(modifier, feed, depth)),
    note: text(stored.note),
  };
}

/** Whether staff took the order at a till. */
export const isOfTill = (row: LooseRecord) =>
  row.order_source !== 'storefront' && text(row.pos_tab_id) !== '';

export function onlineOrderItems(row: LooseRecord, feed: FeedLookups): OrderPrintItem[] {
  const missing = isOfTill(row) ? alreadyNamed : missingVariation;
  return objects(row.order_items)
    .sort((a, b) => integer(a.position) - integer(b.position))
    .map((item) => {
      const configuration = object(item.configuration_snapshot);
      const quantity = integer(item.quantity);
      return {
        quantity,
        title: printableTitle(text(item.title_snapshot), configuration, feed, missing),
        total: integer(item.line_total_amount),
        expedited: configuration.expedited === true,
        ...itemDetailRows(printedConfiguration(configuration, feed, 1), quantity, text(row.currency)),
        details: [],
      };
    });
}
