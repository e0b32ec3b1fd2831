import { oncePerRecord, sumBy } from '@/lib/collections';
import type { ConfigurableModifierGroup, ModifierOption } from '@/menu/model/configurableItem';
import { type DiscountTotals, discountAmountMinor } from '@/tabs/model/itemDiscount';
import { chosenVariations, type EditorState, quantityOf, selectedOptions } from './editorState';

export type EditorTotals = DiscountTotals & {
  /** The item alone: the summary lists what has been added to it, with its price. */
  itemTotalMinor: number;
  unitPriceMinor: number;
  discountMinor: number;
  totalMinor: number;
};

/** An item's own variation is looked up before the shared one that it was made from. */
const variationPriceIds = oncePerRecord((state: EditorState) =>
  chosenVariations(state).flatMap(({ option }) => [option.id, option.sourceVariationId ?? option.id]),
);

/** What an option costs under the chosen variations. */
export function effectivePrice(state: EditorState, option: ModifierOption): number {
  for (const id of variationPriceIds(state)) {
    const price = option.variationPrices[id];
    if (price !== undefined) return price;
  }
  return option.priceMinor;
}

export function optionPrice(
  state: EditorState,
  group: ConfigurableModifierGroup,
  option: ModifierOption,
): number {
  return group.isIncluded || option.isBundleIncluded || option.isFree ? 0 : effectivePrice(state, option);
}

export function editorTotals(state: EditorState): EditorTotals {
  // Only the first variation group sets the price.
  const variationPrice = chosenVariations(state)[0]?.option.priceMinor ?? state.item.basePriceMinor;
  const options = selectedOptions(state);
  const modifiersMinor = sumBy(
    options,
    ({ group, option }) => quantityOf(state, option) * optionPrice(state, group, option),
  );
  // A nested item's add-on counts once, whatever the option's quantity.
  const addonsMinor = sumBy(options, ({ option }) => state.nestedItems[option.assignmentId]?.addonMinor ?? 0);
  const unitPriceMinor =
    variationPrice + addonsMinor + sumBy(state.tweaks, (tweak) => tweak.unitPriceMinor) + modifiersMinor;

  const totals = {
    // As the order panel and a table's bill reckon it, or editing a line would change its discount.
    baseTotalMinor: (variationPrice + addonsMinor) * state.quantity,
    grossTotalMinor: unitPriceMinor * state.quantity,
  };
  const discountMinor = state.discount ? discountAmountMinor(state.discount, totals) : 0;
  return {
    ...totals,
    itemTotalMinor: variationPrice * state.quantity,
    unitPriceMinor,
    discountMinor,
    totalMinor: Math.max(0, totals.grossTotalMinor - discountMinor),
  };
}
