import { type LooseRecord, objects, text, wholeNumber } from '@/lib/looseValues';
import type { TweakSelection } from '@/tabs/model/tabDraftItem';

/** A price in an order's configuration snapshot. Older orders name their prices "…Cents". */
export function storedPriceMinor(record: LooseRecord, name: 'unitPrice' | 'addon'): number {
  return wholeNumber(record[`${name}Minor`] ?? record[`${name}Cents`]) ?? 0;
}

/** The quick modifiers of an order's configuration snapshot, whoever wrote it. */
export function storedTweaks(value: unknown): TweakSelection[] {
  return objects(value).map((tweak) => ({
    tweakId: text(tweak.tweakId),
    modifierId: text(tweak.modifierId) || null,
    text: text(tweak.text),
    unitPriceMinor: storedPriceMinor(tweak, 'unitPrice'),
    keywordLabel: text(tweak.keywordLabel) || undefined,
    keywordPlacement:
      tweak.keywordPlacement === 'append' || tweak.keywordPlacement === 'standalone'
        ? tweak.keywordPlacement
        : 'prepend',
  }));
}
