import { sumBy } from '@/lib/collections';
import {
  groupedTweakSummaries,
  modifierSummaryLabel,
  prepSummaryLine,
  tweakFirstSummaryLines,
} from './summaries';
import type { NestedItem, TabDraftItem, TabDraftItemModifier } from './tabDraftItem';

/** What is drawn of a line, whether it comes from a draft or from an order. */
export type ShownLine = Omit<TabDraftItem, 'itemId' | 'unitPriceMinor' | 'variations'>;

/** One line under an item's title. Level 1 belongs to a nested item. */
export type LineSummaryRow = { key: string; level: 0 | 1; text: string; priceMinor: number };

type UnitRow = Omit<LineSummaryRow, 'key'>;

const modifierPrice = (modifier: TabDraftItemModifier) => modifier.unitPriceMinor * modifier.quantity;

function nestedRows({ summary, tweaks, modifiers }: NestedItem): UnitRow[] {
  return tweakFirstSummaryLines(summary, tweaks).map((line) => {
    const tweak = tweaks.find(({ text }) => text === line);
    if (tweak) return { level: 1, text: line, priceMinor: tweak.unitPriceMinor };
    const group = line.includes(':') ? line.split(':')[0] : null;
    const ofGroup = modifiers.filter(({ groupTitle }) => groupTitle === group);
    return { level: 1, text: prepSummaryLine(line, modifiers), priceMinor: sumBy(ofGroup, modifierPrice) };
  });
}

function modifierRows(modifier: TabDraftItemModifier): UnitRow[] {
  const { groupTitle, groupSubtitle, modifierTitle, quantity, includeKeywordsInPrep, nestedItem } = modifier;
  const text = modifierSummaryLabel(
    groupTitle,
    groupSubtitle,
    modifierTitle,
    quantity,
    includeKeywordsInPrep,
  );
  return [
    { level: 0, text, priceMinor: modifierPrice(modifier) },
    ...(nestedItem ? nestedRows(nestedItem) : []),
  ];
}

export function lineSummaryRows({ tweaks, modifiers, quantity }: ShownLine): LineSummaryRow[] {
  const tweakRows = groupedTweakSummaries(tweaks).map(
    ({ text, unitPriceMinor }): UnitRow => ({ level: 0, text, priceMinor: unitPriceMinor }),
  );
  return [...tweakRows, ...modifiers.flatMap(modifierRows)].map((row, index) => ({
    ...row,
    key: String(index),
    priceMinor: row.priceMinor * quantity,
  }));
}
