import { sumBy } from '@/lib/collections';
import {
  groupedTweakSummaries,
  modifierSummaryLabel,
  prepSummaryLine,
  tweakFirstSummaryLines,
} from '@/tabs/model/summaries';
import type { NestedItem } from '@/tabs/model/tabDraftItem';
import { optionPrice } from './editorPricing';
import { type EditorState, quantityOf, selectedOptions } from './editorState';

/** One line of the summary panel, priced for one unit of the item. */
export type SummaryLine = { key: string; text: string; unitPriceMinor: number; nested?: boolean };

function nestedLine(text: string, { tweaks, modifiers }: NestedItem): Omit<SummaryLine, 'key'> {
  const tweak = tweaks.find((each) => each.text === text);
  if (tweak) return { text, unitPriceMinor: tweak.unitPriceMinor };
  const ofGroup = modifiers.filter(({ groupTitle }) => text.startsWith(`${groupTitle}:`));
  return {
    text: prepSummaryLine(text, modifiers),
    unitPriceMinor: sumBy(ofGroup, (modifier) => modifier.unitPriceMinor * modifier.quantity),
  };
}

function nestedLines(parentKey: string, nestedItem: NestedItem | undefined): SummaryLine[] {
  if (!nestedItem) return [];
  return tweakFirstSummaryLines(nestedItem.summary, nestedItem.tweaks).map((text, index) => ({
    ...nestedLine(text, nestedItem),
    key: `${parentKey}:${index}`,
    nested: true,
  }));
}

export function editorSummaryLines(state: EditorState): SummaryLine[] {
  const modifierLines = selectedOptions(state).flatMap(({ group, option }) => {
    const quantity = quantityOf(state, option);
    const line = {
      key: option.assignmentId,
      text: modifierSummaryLabel(
        group.title,
        group.subtitle,
        option.title,
        quantity,
        group.includeKeywordsInPrep,
      ),
      unitPriceMinor: optionPrice(state, group, option) * quantity,
    };
    return [line, ...nestedLines(line.key, state.nestedItems[option.assignmentId])];
  });
  return [...groupedTweakSummaries(state.tweaks), ...modifierLines];
}
