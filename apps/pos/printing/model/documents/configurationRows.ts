import { sumBy } from '@/lib/collections';
import { groupedTweakSummaries } from '@/tabs/model/summaries';
import type { ItemChoices, TabDraftItemModifier, VariationSelection } from '@/tabs/model/tabDraftItem';
import { MAX_ROW_DEPTH, type ReceiptRow } from '../receipt/receiptRow';
import { missingVariation, titleWithVariations } from './itemTitles';
import { compactModifierRows, itemizedModifierRows, type ModifierRowEntry, pricedRow } from './modifierRows';

/** Where the names of variations come from: a till's menu, or what a feed says of its orders. */
export type VariationNames = (
  selection: VariationSelection,
  itemId: string,
) => { title?: string; groupTitle?: string };

type PrintedLine = ItemChoices & { itemId: string; title: string; quantity: number };
type Printing = {
  currency: string;
  namesOf: VariationNames;
  /** The line was rung up at a till, and its title has named its variations from the start. */
  isNamed: boolean;
  tooDeep: string;
};
type Page = Printing & { quantity: number; itemized: boolean };

function printableTitle(
  { title, itemId, variations }: Pick<PrintedLine, 'title' | 'itemId' | 'variations'>,
  namesOf: VariationNames,
  isNamed = false,
): string {
  const titles = variations.map((selection) => {
    const names = namesOf(selection, itemId);
    return names.title || (isNamed ? '' : missingVariation(names.groupTitle));
  });
  return titleWithVariations(title, titles);
}

/** The part of a nested item's add-on that its own rows do not show. */
function nestedSurcharge({ nestedItem }: TabDraftItemModifier): number {
  if (!nestedItem) return 0;
  const shownBelow =
    sumBy(
      nestedItem.modifiers,
      (each) => (each.unitPriceMinor || 0) * each.quantity + (each.nestedItem?.addonMinor || 0),
    ) + sumBy(nestedItem.tweaks, (tweak) => tweak.unitPriceMinor);
  return Math.max(0, (nestedItem.addonMinor || 0) - shownBelow);
}

/** A number after an Arabic or Hebrew name would be drawn before it and read as that one's own, unless its title is isolated. */
function withNumbersInPlace(entries: ModifierRowEntry[]): ModifierRowEntry[] {
  if (!entries.some(({ group, title }) => /[\u0590-\u08ff]/.test(group + title))) return entries;
  return entries.map((entry) =>
    /^\d/.test(entry.title) ? { ...entry, title: `\u2068${entry.title}\u2069` } : entry,
  );
}

function modifierEntry(modifier: TabDraftItemModifier, page: Page, depth: number): ModifierRowEntry {
  const { quantity, nestedItem, modifierTitle, groupTitle, groupSubtitle } = modifier;
  const name = nestedItem
    ? printableTitle({ ...nestedItem, title: nestedItem.title || modifierTitle }, page.namesOf)
    : modifierTitle;
  const heading = [groupTitle.trim(), groupSubtitle?.trim()].filter(Boolean).join(' ');
  return {
    key: modifier.groupId || groupTitle,
    group: page.itemized || modifier.includeKeywordsInPrep !== false ? heading : '',
    title: quantity > 1 ? `${quantity} x ${name}` : name,
    amount: ((modifier.unitPriceMinor || 0) * quantity + nestedSurcharge(modifier)) * page.quantity,
    nestedRows: nestedItem ? configurationRows(nestedItem, page, depth + 1) : undefined,
  };
}

function configurationRows({ tweaks, modifiers, note }: ItemChoices, page: Page, depth = 1): ReceiptRow[] {
  if (depth > MAX_ROW_DEPTH) throw new Error(page.tooDeep);
  const modifierRows = page.itemized ? itemizedModifierRows : compactModifierRows;
  return [
    ...(page.itemized ? tweaks : groupedTweakSummaries(tweaks)).map((tweak) =>
      pricedRow(tweak.text, tweak.unitPriceMinor * page.quantity, page.currency, depth),
    ),
    ...modifierRows(
      withNumbersInPlace(modifiers.map((modifier) => modifierEntry(modifier, page, depth))),
      page.currency,
      depth,
    ),
    ...(note ? [{ text: `NOTE ${note}`, depth }] : []),
  ];
}

/** A line's title, and the rows under it: compact for the kitchen, itemised for the customer. */
export function printedLine(line: PrintedLine, printing: Printing) {
  const page = { ...printing, quantity: line.quantity };
  return {
    quantity: line.quantity,
    title: printableTitle(line, printing.namesOf, printing.isNamed),
    detailRows: configurationRows(line, { ...page, itemized: false }),
    customerDetailRows: configurationRows(line, { ...page, itemized: true }),
  };
}
