import { storedTweaks } from '@/item-config/model/storedTweaks';
import { type LooseRecord, object, objects, text } from '@/lib/looseValues';
import type { FeedVariation } from '@/tabs/model/kitchenFeed';
import { groupedTweakSummaries, modifierSummaryLabel, withQuantity } from '@/tabs/model/summaries';

/** One line under an item. Depth 0 is the item's own configuration; each nested item adds one. */
export type KitchenDetailRow = { text: string; note: boolean; depth: number };

const MAX_DEPTH = 8;

export function kitchenDetailRows(
  snapshot: unknown,
  variations: readonly FeedVariation[],
  depth = 0,
): KitchenDetailRow[] {
  if (depth > MAX_DEPTH) return [];
  const configuration = object(snapshot);
  const choices = [
    ...groupedTweakSummaries(storedTweaks(configuration.tweaks)).map((summary) => summary.text),
    ...objects(configuration.variations).map(
      ({ variationId, variationTitle }) =>
        text(variationTitle) || variations.find(({ id }) => id === variationId)?.title || 'Unknown option',
    ),
  ];
  const note = text(configuration.note);
  return [
    ...choices.map((choice) => ({ text: choice, note: false, depth })),
    ...modifierRows(objects(configuration.modifiers), variations, depth),
    ...(note ? [{ text: note, note: true, depth }] : []),
  ];
}

/** The options of a group share a line, until an option with details of its own comes between them. */
function modifierRows(modifiers: LooseRecord[], variations: readonly FeedVariation[], depth: number) {
  const rows: KitchenDetailRow[] = [];
  const openGroups = new Map<string, KitchenDetailRow>();
  for (const modifier of modifiers) {
    const named = modifier.includeKeywordsInPrep !== false;
    const title = named ? text(modifier.groupTitle) : '';
    const subtitle = named ? text(modifier.groupSubtitle) : '';
    const name = text(modifier.modifierTitle) || text(object(modifier.nestedItem).title);
    const option = withQuantity(name, Number(modifier.quantity) || 1);
    const nestedRows = modifier.nestedItem
      ? kitchenDetailRows(modifier.nestedItem, variations, depth + 1)
      : [];
    const key = text(modifier.groupId) || [title, subtitle].filter(Boolean).join(' ');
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
