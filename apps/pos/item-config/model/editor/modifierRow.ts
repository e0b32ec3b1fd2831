import { formatMinorCurrency } from '@/lib/currencyFormatting';
import {
  type ConfigurableModifierGroup,
  isInStock,
  isSingleChoiceGroup,
  itemNeedsConfiguration,
  type ModifierOption,
  requiredSelectionMinimum,
} from '@/menu/model/configurableItem';
import { modifierSourceItem } from '../nestedItems';
import { optionPrice } from './editorPricing';
import { type EditorState, quantityOf } from './editorState';
import { awaitsNestedItem, groupCount, isGroupFull } from './modifierRules';

/** How a group's options are chosen. */
export type ChoiceKind = 'included' | 'single' | 'checkbox' | 'quantity';

/** What one option's row shows. The values are flat, so a row redraws only when one of its own changes. */
export type ModifierRowState = {
  group: ConfigurableModifierGroup;
  option: ModifierOption;
  kind: ChoiceKind;
  subtitle: string;
  quantity: number;
  checked: boolean;
  /** The option stands for an item with choices of its own. */
  configurable: boolean;
  hasNestedItem: boolean;
  /** No more of it can be added. A single choice can always move. */
  limitReached: boolean;
  /** What a tap on the row asks for: it never takes the group below its minimum. */
  quantityOnTap: 0 | 1;
};

function choiceKind(group: ConfigurableModifierGroup): ChoiceKind {
  if (group.isIncluded) return 'included';
  if (isSingleChoiceGroup(group)) return 'single';
  return group.allowMultiplePerModifier ? 'quantity' : 'checkbox';
}

export function modifierRowState(
  state: EditorState,
  group: ConfigurableModifierGroup,
  option: ModifierOption,
  currency: string,
): ModifierRowState {
  const source = modifierSourceItem(option, state.itemsById);
  const configurable = source !== null && (source.tweakGroups.length > 0 || itemNeedsConfiguration(source));
  const nestedItem = state.nestedItems[option.assignmentId];
  const kind = choiceKind(group);
  const quantity = quantityOf(state, option);
  const checked = quantity > 0 && !awaitsNestedItem(state, option);

  function subtitle(): string {
    if (!isInStock(option)) return 'Out of stock';
    if (nestedItem) return nestedItem.summary;
    if (configurable) return 'No selections made';
    if (group.isIncluded || option.isBundleIncluded || option.isFree) return 'Included';
    const price = optionPrice(state, group, option);
    return price > 0 ? `+${formatMinorCurrency(price, currency)}` : 'Free';
  }

  return {
    group,
    option,
    kind,
    subtitle: subtitle(),
    quantity,
    checked,
    configurable,
    hasNestedItem: nestedItem !== undefined,
    limitReached: !isInStock(option) || (kind !== 'single' && isGroupFull(state, group)),
    quantityOnTap: checked && groupCount(state, group) > requiredSelectionMinimum(group) ? 0 : 1,
  };
}
