import {
  type ConfigurableItem,
  type ConfigurableModifierGroup,
  isSingleChoiceGroup,
  type ModifierOption,
} from '@/menu/model/configurableItem';
import { joinSummary, withQuantity } from '@/tabs/model/summaries';
import type { NestedItem, TabDraftItem } from '@/tabs/model/tabDraftItem';
import { isNestedItemComplete, modifierSourceItem } from '../nestedItems';
import { type EditorState, findGroupOption, quantityOf } from './editorState';
import { commitModifier, isGroupFull } from './modifierRules';

/** Refused only for a new option of a full group. */
export function openNestedItem(
  state: EditorState,
  group: ConfigurableModifierGroup,
  option: ModifierOption,
): EditorState {
  const hasRoom =
    group.isIncluded ||
    quantityOf(state, option) > 0 ||
    isSingleChoiceGroup(group) ||
    !isGroupFull(state, group);
  return option.sourceItemId && hasRoom ? { ...state, openNestedId: option.assignmentId } : state;
}

export function closeNestedItem(state: EditorState): EditorState {
  return { ...state, openNestedId: null };
}

function openOption(state: EditorState) {
  const found = findGroupOption(state.item, state.openNestedId);
  const source = found && modifierSourceItem(found.option, state.itemsById);
  return source ? { ...found, source } : null;
}

function asEditedLine(assignmentId: string, nested: NestedItem, source: ConfigurableItem): TabDraftItem {
  const { addonMinor, summary: _summary, ...choices } = nested;
  const priceMinor = source.basePriceMinor + addonMinor;
  return {
    ...choices,
    id: `nested:${assignmentId}`,
    quantity: 1,
    unitPriceMinor: priceMinor,
    totalMinor: priceMinor,
    discount: null,
  };
}

/** What the open nested editor works on: the option's item, and its stored choices as a line to edit. */
export function nestedEditorInput(
  state: EditorState,
): { item: ConfigurableItem; line: TabDraftItem | null } | null {
  const open = openOption(state);
  if (!open) return null;
  const { assignmentId } = open.option;
  const stored = state.nestedItems[assignmentId];
  return { item: open.source, line: stored ? asEditedLine(assignmentId, stored, open.source) : null };
}

function nestedSummary(line: TabDraftItem, source: ConfigurableItem): string {
  const variations = line.variations.flatMap(({ variationGroupId, variationId }) => {
    const group = source.variationGroups.find(({ id }) => id === variationGroupId);
    const option = group?.options.find(({ id }) => id === variationId);
    return group && option ? `${group.title}: ${option.title}` : [];
  });
  const modifiers = source.modifierGroups.flatMap((group) => {
    const titles = line.modifiers
      .filter(({ groupId }) => groupId === group.id)
      .map(({ modifierTitle, quantity }) => withQuantity(modifierTitle, quantity));
    return titles.length > 0 ? `${group.title}: ${titles.join(', ')}` : [];
  });
  return joinSummary([...line.tweaks.map(({ text }) => text), ...variations, ...modifiers]);
}

/** Stores the nested editor's result and selects its option. The editor closes even when it is refused. */
export function saveNestedItem(state: EditorState, line: TabDraftItem): EditorState {
  const open = openOption(state);
  if (!open || !isNestedItemComplete(line, open.source)) return closeNestedItem(state);

  const { group, option, source } = open;
  const nestedItem: NestedItem = {
    itemId: line.itemId,
    title: line.title,
    addonMinor: Math.max(0, line.unitPriceMinor - source.basePriceMinor),
    note: line.note,
    summary: nestedSummary(line, source),
    variations: line.variations,
    modifiers: line.modifiers,
    tweaks: line.tweaks,
  };
  return closeNestedItem({
    ...commitModifier(state, group, option, Math.max(1, quantityOf(state, option))),
    nestedItems: { ...state.nestedItems, [option.assignmentId]: nestedItem },
  });
}
