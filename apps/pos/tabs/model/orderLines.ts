import { sumBy } from '@/lib/collections';
import { type DiscountTotals, discountAmountMinor, type ItemDiscount } from './itemDiscount';
import { newLineId, type TabDraftItem } from './tabDraftItem';

/** The line of an item that needs no configuration. */
export function plainLine(item: { id: string; title: string; priceMinor: number }): TabDraftItem {
  return {
    id: newLineId(),
    itemId: item.id,
    title: item.title,
    quantity: 1,
    unitPriceMinor: item.priceMinor,
    totalMinor: item.priceMinor,
    variations: [],
    modifiers: [],
    tweaks: [],
    note: null,
  };
}

function isPlain({ modifiers, variations, tweaks, note, discount, expedited }: TabDraftItem): boolean {
  return modifiers.length + variations.length + tweaks.length === 0 && !note && !discount && !expedited;
}

/** A plain line joins the first plain line of the same item and price; any other is appended. */
export function mergeLine(lines: TabDraftItem[], added: TabDraftItem): TabDraftItem[] {
  const twin =
    isPlain(added) &&
    lines.find(
      (line) => line.itemId === added.itemId && line.unitPriceMinor === added.unitPriceMinor && isPlain(line),
    );
  return twin
    ? replaceLine(lines, withLineQuantity(twin, twin.quantity + added.quantity))
    : [...lines, added];
}

export function replaceLine(lines: TabDraftItem[], changed: TabDraftItem): TabDraftItem[] {
  return lines.map((line) => (line.id === changed.id ? changed : line));
}

type PricedUnits = Pick<TabDraftItem, 'unitPriceMinor' | 'quantity' | 'modifiers' | 'tweaks'>;

export function lineDiscountTotals(line: PricedUnits): DiscountTotals {
  const extrasMinor =
    sumBy(line.tweaks, (tweak) => tweak.unitPriceMinor) +
    sumBy(line.modifiers, (modifier) => modifier.unitPriceMinor * modifier.quantity);
  return {
    baseTotalMinor: Math.max(0, line.unitPriceMinor - extrasMinor) * line.quantity,
    grossTotalMinor: line.unitPriceMinor * line.quantity,
  };
}

/**
 * What a discount on a whole tab or table is taken from: what each line still costs, with and without extras.
 * `private.tab_base_total` is the same rule in the backend.
 */
export function tabDiscountTotals(lines: readonly (PricedUnits & { totalMinor: number })[]): DiscountTotals {
  return {
    baseTotalMinor: sumBy(lines, (line) =>
      Math.min(lineDiscountTotals(line).baseTotalMinor, line.totalMinor),
    ),
    grossTotalMinor: sumBy(lines, (line) => line.totalMinor),
  };
}

export function withLineDiscount(line: TabDraftItem, discount: ItemDiscount): TabDraftItem {
  return {
    ...line,
    discount,
    totalMinor: Math.max(0, line.unitPriceMinor * line.quantity - discount.amountMinor),
  };
}

export function withLineQuantity(line: TabDraftItem, quantity: number): TabDraftItem {
  const counted = { ...line, quantity, totalMinor: line.unitPriceMinor * quantity };
  if (!line.discount) return counted;
  const amountMinor = discountAmountMinor(line.discount, lineDiscountTotals(counted));
  return withLineDiscount(counted, { ...line.discount, amountMinor });
}
