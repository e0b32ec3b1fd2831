import {
  type ConfigurableItem,
  type ConfigurableModifierGroup,
  type ItemsById,
  itemUsesQuickModifierFirstFlow,
  type ModifierOption,
  requiredSelectionMinimum,
  type TweakKeyword,
  type VariationOption,
} from '@/menu/model/configurableItem';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import type { NestedItem, TweakSelection } from '@/tabs/model/tabDraftItem';

export type EditorStage = 'tweaks' | 'modifiers';

/** Everything that an open item editor holds. Every rule takes one and returns the next. */
export type EditorState = {
  item: ConfigurableItem;
  itemsById: ItemsById;
  stage: EditorStage;
  tweaks: TweakSelection[];
  /** The prepend or append keyword that the next tapped option gets. */
  activeKeyword: TweakKeyword | null;
  /** Option id by variation group id. */
  variationChoices: Record<string, string>;
  /** By assignment id, as are the nested items. */
  quantities: Record<string, number>;
  /** Kept when their option is deselected, so that choosing it again starts from them. */
  nestedItems: Record<string, NestedItem>;
  quantity: number;
  note: string;
  discount: ItemDiscount | null;
  /** The collapsed group whose page is open. */
  openGroupId: string | null;
  /** The unfinished group that staff have asked to see: a new record each time. */
  soughtGroup: { id: string } | null;
  /** The assignment id of the option whose nested editor is open. */
  openNestedId: string | null;
};

export type GroupOption = { group: ConfigurableModifierGroup; option: ModifierOption };

/**
 * The groups that are shown, priced and saved. Quick modifiers stand in for the optional ones, except where the edited
 * line has something of them: guests who order by QR code choose there.
 */
export function editorGroups({
  item,
  quantities,
}: Pick<EditorState, 'item' | 'quantities'>): ConfigurableModifierGroup[] {
  if (!itemUsesQuickModifierFirstFlow(item)) return item.modifierGroups;
  return item.modifierGroups.filter(
    (group) =>
      requiredSelectionMinimum(group) > 0 ||
      group.options.some(({ assignmentId }) => assignmentId in quantities),
  );
}

export function groupOptions(groups: readonly ConfigurableModifierGroup[]): GroupOption[] {
  return groups.flatMap((group) => group.options.map((option) => ({ group, option })));
}

export function findGroupOption(
  item: ConfigurableItem,
  assignmentId: string | null,
): GroupOption | undefined {
  return groupOptions(item.modifierGroups).find(({ option }) => option.assignmentId === assignmentId);
}

export function quantityOf(state: EditorState, option: ModifierOption): number {
  return state.quantities[option.assignmentId] ?? 0;
}

export function selectedOptions(state: EditorState): GroupOption[] {
  return groupOptions(editorGroups(state)).filter(({ option }) => quantityOf(state, option) > 0);
}

/** One option for every variation group that has any: the chosen one while it is offered, else the first. */
export function chosenVariations(state: EditorState): { groupId: string; option: VariationOption }[] {
  return state.item.variationGroups.flatMap(({ id, options }) => {
    const option = options.find((each) => each.id === state.variationChoices[id]) ?? options[0];
    return option ? { groupId: id, option } : [];
  });
}

export function isVariationChosen(state: EditorState, option: VariationOption): boolean {
  return chosenVariations(state).some((chosen) => chosen.option.id === option.id);
}
