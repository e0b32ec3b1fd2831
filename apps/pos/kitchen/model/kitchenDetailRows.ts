import type { FeedVariation } from '@/tabs/model/kitchenFeed';
import { groupedTweakSummaries, modifierSummaryLabel, withQuantity } from '@/tabs/model/summaries';
import type { ItemChoices, TabDraftItemModifier } from '@/tabs/model/tabDraftItem';

/** One line under an item. Depth 0 is the item's own configuration; each nested item adds one. */
export type KitchenDetailRow = { text: string; note: boolean; depth: number };

const MAX_DEPTH = 8;

export function kitchenDetailRows(
  { tweaks, variations: selections, modifiers, note }: ItemChoices,
  variations: readonly FeedVariation[],
  depth = 0,
): KitchenDetailRow[] {
  if (depth > MAX_DEPTH) return [];
  const choices = [
    ...groupedTweakSummaries(tweaks).map((summary) => summary.text),
    ...selections.map(
      ({ variationId, variationTitle }) =>
        variationTitle || variations.find(({ id }) => id === variationId)?.title || 'Unknown option',
    ),
  ];
  return [
    ...choices.map((choice) => ({ text: choice, note: false, depth })),
    ...modifierRows(modifiers, variations, depth),
    ...(note ? [{ text: note, note: true, depth }] : []),
  ];
}

/** The options of a group share a line, until an option with details of its own comes between them. */
function modifierRows(
  modifiers: TabDraftItemModifier[],
  variations: readonly FeedVariation[],
  depth: number,
) {
  const rows: KitchenDetailRow[] = [];
  const openGroups = new Map<string, KitchenDetailRow>();
  for (const { includeKeywordsInPrep, groupId, modifierTitle, nestedItem, ...modifier } of modifiers) {
    const title = includeKeywordsInPrep ? modifier.groupTitle : '';
    const subtitle = includeKeywordsInPrep ? modifier.groupSubtitle : '';
    const option = withQuantity(modifierTitle || (nestedItem?.title ?? ''), modifier.quantity || 1);
    const nestedRows = nestedItem ? kitchenDetailRows(nestedItem, variations, depth + 1) : [];
    const key = groupId || [title, subtitle].filter(Boolean).join(' ');
    const row = { text: modifierSummaryLabel(title, subtitle, option, 1), note: false, depth };
    const openGroup = openGroups.get(key);

    if (!key || nestedRows.length > 0) {
      rows.push(row, ...nestedRows);
      openGroups.clear();
    } else if (openGroup) {
      openGroup.text += `, ${option}`;
    } else {
      rows.push(row);
      openGroups.set(key, row);
    }
  }
  return rows;
}
