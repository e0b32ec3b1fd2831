import {
  type ConfigurableItem,
  type ItemsById,
  itemUsesQuickModifierFirstFlow,
  type ModifierOption,
  preselectedOptions,
} from '@/menu/model/configurableItem';
import { newLineId, type TabDraftItem, type TabDraftItemModifier } from '@/tabs/model/tabDraftItem';
import { initialNestedItems, lineModifier } from '../nestedItems';
import { editorTotals, optionPrice } from './editorPricing';
import {
  chosenVariations,
  type EditorState,
  editorGroups,
  findGroupOption,
  quantityOf,
  selectedOptions,
} from './editorState';
import { dropIncompleteOptions } from './modifierRules';
import { repriceTweaks } from './tweakRules';

export type EditorInput = {
  item: ConfigurableItem;
  itemsById: ItemsById;
  /** The line being edited. */
  initialDraft?: TabDraftItem | null;
};

function departedOption(modifier: TabDraftItemModifier): ModifierOption {
  return {
    assignmentId: modifier.assignmentId,
    modifierId: modifier.modifierId,
    title: modifier.modifierTitle,
    priceMinor: modifier.unitPriceMinor,
    variationPrices: {},
    sourceGroupId: null,
    sourceGroupTitle: null,
    sourceItemId: null,
    isBundleIncluded: false,
    isFree: false,
    status: 'out_of_stock',
  };
}

/** What the edited line holds though it has left the menu since is like a sold-out option, at the price that it was sold at. */
export function withOrderedOptions(
  item: ConfigurableItem,
  line: TabDraftItem | null | undefined,
): ConfigurableItem {
  const departed = (line?.modifiers ?? []).filter(({ assignmentId }) => !findGroupOption(item, assignmentId));
  if (departed.length === 0) return item;
  const modifierGroups = item.modifierGroups.map((group) => {
    const ofGroup = departed.filter(({ groupId }) => groupId === group.id);
    return { ...group, options: [...group.options, ...ofGroup.map(departedOption)] };
  });
  return { ...item, modifierGroups };
}

type ModifierChoices = Pick<EditorState, 'quantities' | 'nestedItems'>;

/** A nested item with variations cannot stay under an option that has stopped offering them. */
function carriedChoices(
  line: TabDraftItem,
  item: ConfigurableItem,
  defaults: ModifierChoices,
): ModifierChoices {
  const choices: ModifierChoices = { quantities: {}, nestedItems: {} };
  for (const { assignmentId, quantity, nestedItem } of line.modifiers) {
    const found = findGroupOption(item, assignmentId);
    const isOutdated = found?.option.disableVariations && nestedItem?.variations.length;
    if (isOutdated && !found.group.isIncluded) continue;

    choices.quantities[assignmentId] = quantity;
    const carried = isOutdated ? defaults.nestedItems[assignmentId] : nestedItem;
    if (carried) choices.nestedItems[assignmentId] = carried;
  }
  return choices;
}

export function openEditor({ item, itemsById, initialDraft: line }: EditorInput): EditorState {
  const preselected = editorGroups({ item, quantities: {} }).flatMap(preselectedOptions);
  const defaults = {
    quantities: Object.fromEntries(preselected.map((option) => [option.assignmentId, 1])),
    nestedItems: initialNestedItems(item, itemsById),
  };
  const variations = line?.variations ?? [];
  const state: EditorState = {
    item,
    itemsById,
    stage: itemUsesQuickModifierFirstFlow(item) ? 'tweaks' : 'modifiers',
    tweaks: line?.tweaks ?? [],
    activeKeyword: null,
    variationChoices: Object.fromEntries(variations.map((each) => [each.variationGroupId, each.variationId])),
    ...(line ? carriedChoices(line, item, defaults) : defaults),
    quantity: Math.max(1, line?.quantity ?? 1),
    note: line?.note ?? '',
    discount: line?.discount ?? null,
    openGroupId: null,
    soughtGroup: null,
    openNestedId: null,
  };
  return onMenu(state, item, itemsById);
}

/** The choices on the menu as it is now, which can change while the editor is open. */
export function onMenu(state: EditorState, item: ConfigurableItem, itemsById: ItemsById): EditorState {
  return dropIncompleteOptions(repriceTweaks({ ...state, item, itemsById }));
}

/** The line as the editor stands. An edited line keeps its id and its rush mark. */
export function editorLine(state: EditorState, edited?: TabDraftItem | null): TabDraftItem {
  const { unitPriceMinor, totalMinor, discountMinor } = editorTotals(state);
  const variations = chosenVariations(state);
  return {
    expedited: edited?.expedited,
    id: edited?.id ?? newLineId(),
    itemId: state.item.id,
    title: [...variations.map(({ option }) => option.title.trim()), state.item.title]
      .filter(Boolean)
      .join(' '),
    quantity: state.quantity,
    unitPriceMinor,
    totalMinor,
    variations: variations.map(({ groupId, option }) => ({
      variationGroupId: groupId,
      variationId: option.id,
    })),
    modifiers: selectedOptions(state).map(({ group, option }) =>
      lineModifier(group, option, {
        quantity: quantityOf(state, option),
        unitPriceMinor: optionPrice(state, group, option),
        nestedItem: state.nestedItems[option.assignmentId] ?? null,
      }),
    ),
    note: state.note || null,
    tweaks: state.tweaks,
    discount: state.discount && { ...state.discount, amountMinor: discountMinor },
    // What is left out here is lost when staff edit the line.
  } satisfies Record<keyof TabDraftItem, unknown>;
}
