import { sumBy } from '@/lib/collections';
import {
  type ConfigurableModifierGroup,
  isInStock,
  isSingleChoiceGroup,
  itemNeedsRequiredConfiguration,
  type ModifierOption,
  requiredSelectionMinimum,
} from '@/menu/model/configurableItem';
import { isNestedItemComplete, modifierSourceItem } from '../nestedItems';
import { type EditorState, editorGroups, groupOptions, quantityOf } from './editorState';

type Group = ConfigurableModifierGroup;

export function groupCount(state: EditorState, group: Group): number {
  return sumBy(group.options, (option) => quantityOf(state, option));
}

export function isGroupFull(state: EditorState, group: Group): boolean {
  return group.maxSelections !== null && groupCount(state, group) >= group.maxSelections;
}

/** The option stands for an item whose required choices have not been made. */
export function awaitsNestedItem(state: EditorState, option: ModifierOption): boolean {
  const source = modifierSourceItem(option, state.itemsById);
  if (!source || !itemNeedsRequiredConfiguration(source)) return false;
  return !isNestedItemComplete(state.nestedItems[option.assignmentId], source);
}

function withQuantities(
  state: EditorState,
  options: readonly ModifierOption[],
  quantity: number,
): EditorState {
  if (options.length === 0) return state;
  const changed = Object.fromEntries(options.map((option) => [option.assignmentId, quantity]));
  return { ...state, quantities: { ...state.quantities, ...changed } };
}

/** Sets an option's quantity as far as its group allows. Lowering is always allowed. */
export function commitModifier(
  state: EditorState,
  group: Group,
  option: ModifierOption,
  requested: number,
): EditorState {
  if (group.isIncluded || !isInStock(option)) return state;
  const quantity = Math.min(Math.max(0, requested), group.allowMultiplePerModifier ? Infinity : 1);
  if (quantity > 0 && isSingleChoiceGroup(group)) {
    return withQuantities(withQuantities(state, group.options, 0), [option], 1);
  }
  if (quantity > quantityOf(state, option) && isGroupFull(state, group)) return state;
  return withQuantities(state, [option], quantity);
}

/** Like `commitModifier`, but an option that first needs configuring opens its nested editor. */
export function updateModifier(
  state: EditorState,
  group: Group,
  option: ModifierOption,
  requested: number,
): EditorState {
  const mayChoose = !group.isIncluded && isInStock(option) && requested > 0;
  if (mayChoose && awaitsNestedItem(state, option)) return { ...state, openNestedId: option.assignmentId };
  return commitModifier(state, group, option, requested);
}

/** Deselects options whose nested item no longer meets its rules, so that staff configure it again. */
export function dropIncompleteOptions(state: EditorState): EditorState {
  const stale = groupOptions(state.item.modifierGroups)
    .filter(({ group, option }) => !group.isIncluded && quantityOf(state, option) > 0)
    .map(({ option }) => option)
    .filter((option) => awaitsNestedItem(state, option));
  return withQuantities(state, stale, 0);
}

/** A required group that is entirely sold out does not hold the line up, nor does a choice that has sold out since. */
function lacksRequiredChoice(state: EditorState, group: Group): boolean {
  return group.options.some(isInStock) && groupCount(state, group) < requiredSelectionMinimum(group);
}

/** The first group in which something has still to be chosen. */
export function unfinishedGroup(state: EditorState): Group | undefined {
  return editorGroups(state).find(
    (group) =>
      lacksRequiredChoice(state, group) ||
      group.options.some((option) => quantityOf(state, option) > 0 && awaitsNestedItem(state, option)),
  );
}

export function isGroupSatisfied(state: EditorState, group: Group): boolean {
  const count = groupCount(state, group);
  return (
    count >= requiredSelectionMinimum(group) &&
    count <= (group.maxSelections ?? Infinity) &&
    !group.options.some((option) => quantityOf(state, option) > 0 && awaitsNestedItem(state, option))
  );
}

export function groupRuleText(group: Group): string {
  const minimum = requiredSelectionMinimum(group);
  if (group.isIncluded) return 'Included';
  if (minimum > 0)
    return group.maxSelections === minimum ? `Select ${minimum}` : `Select at least ${minimum}`;
  return group.maxSelections === null ? 'Optional' : `Optional · up to ${group.maxSelections}`;
}
