export type DiscountMode = 'amount' | 'percent' | 'fixed_price' | 'foc';

/** A discount on a line, a tab or a whole table. */
export type ItemDiscount = {
  mode: DiscountMode;
  /** Minor units, or hundredths of a percent; 0 for free of charge. */
  value: number;
  excludeModifiers: boolean;
  /** The money taken off, derived from the other three by `discountAmountMinor`. */
  amountMinor: number;
  /** A ticket's share of its table's discount. It was taken from what campaigns had left, and ends none of them. */
  isOfTable?: boolean;
};

export type AppliedCampaign = { id: string; name: string; amountMinor: number };

/** On a line that a campaign reduced, the outer fields hold the manual and campaign amounts together. */
export type LineDiscount = ItemDiscount & {
  campaign?: { manual: ItemDiscount | null; amountMinor: number; applied: AppliedCampaign[] };
};

/** What a discount can be taken from: the amount without modifiers, and with them. */
export type DiscountTotals = { baseTotalMinor: number; grossTotalMinor: number };

const HUNDRED_PERCENT = 10_000;

export function discountBasisMinor(excludeModifiers: boolean, totals: DiscountTotals): number {
  return excludeModifiers ? totals.baseTotalMinor : totals.grossTotalMinor;
}

/** `private.discount_amount` is the same rule, for a table's bill. */
export function discountAmountMinor(
  { mode, value, excludeModifiers }: Omit<ItemDiscount, 'amountMinor'>,
  totals: DiscountTotals,
): number {
  const basis = discountBasisMinor(excludeModifiers, totals);
  switch (mode) {
    case 'foc':
      return basis;
    case 'percent':
      return Math.round((basis * Math.min(value, HUNDRED_PERCENT)) / HUNDRED_PERCENT);
    case 'fixed_price':
      return basis - Math.min(value, basis);
    default:
      return Math.min(value, basis);
  }
}
