import { isRecord } from '@/lib/json';
import { type LooseRecord, object, objects, text, wholeNumber } from '@/lib/looseValues';
import type { LineDiscount } from '@/tabs/model/itemDiscount';
import type { ItemChoices, TabDraftItem } from '@/tabs/model/tabDraftItem';

/** Older orders name their prices "…Cents". */
const priceOf = (record: LooseRecord, name: 'unitPrice' | 'addon'): number =>
  wholeNumber(record[`${name}Minor`] ?? record[`${name}Cents`]) ?? 0;

const choicesOf = (stored: LooseRecord): ItemChoices => ({
  variations: objects(stored.variations).map((selection) => ({
    variationGroupId: text(selection.variationGroupId),
    variationId: text(selection.variationId),
    variationTitle: text(selection.variationTitle),
    groupTitle: text(selection.groupTitle),
  })),
  modifiers: objects(stored.modifiers).map((modifier) => {
    const nested = modifier.nestedItem ? object(modifier.nestedItem) : null;
    return {
      assignmentId: text(modifier.assignmentId),
      modifierId: text(modifier.modifierId),
      groupId: text(modifier.groupId),
      groupTitle: text(modifier.groupTitle),
      groupSubtitle: text(modifier.groupSubtitle),
      includeKeywordsInPrep: modifier.includeKeywordsInPrep !== false,
      modifierTitle: text(modifier.modifierTitle),
      quantity: wholeNumber(modifier.quantity) ?? 0,
      unitPriceMinor: priceOf(modifier, 'unitPrice'),
      nestedItem: nested && {
        ...choicesOf(nested),
        itemId: text(nested.itemId),
        title: text(nested.title),
        addonMinor: priceOf(nested, 'addon'),
        summary: text(nested.summary),
      },
    };
  }),
  tweaks: objects(stored.tweaks).map((tweak) => ({
    tweakId: text(tweak.tweakId),
    modifierId: text(tweak.modifierId) || null,
    text: text(tweak.text),
    unitPriceMinor: priceOf(tweak, 'unitPrice'),
    keywordLabel: text(tweak.keywordLabel) || undefined,
    keywordPlacement:
      tweak.keywordPlacement === 'append' || tweak.keywordPlacement === 'standalone'
        ? tweak.keywordPlacement
        : 'prepend',
  })),
  note: text(stored.note) || null,
});

/** How an order's line was configured, by its configuration snapshot. Many versions of many writers have made those. */
export function storedConfiguration(
  snapshot: unknown,
): ItemChoices & Pick<TabDraftItem, 'itemId' | 'expedited' | 'discount'> {
  const stored = object(snapshot);
  return {
    ...choicesOf(stored),
    itemId: text(stored.itemId),
    expedited: stored.expedited === true,
    discount: isRecord(stored.discount) ? (stored.discount as LineDiscount) : null,
  };
}
