import { oncePerRecord, sumBy } from '@/lib/collections';
import type { MenuRestaurant, MenuSnapshot } from '@/menu/model/menuSnapshot';
import type { TabDraftItem } from './tabDraftItem';

const taxRatesByItem = oncePerRecord(({ restaurant, items }: MenuSnapshot) => {
  const rates = {
    standard: restaurant.standard_tax_rate,
    reduced: restaurant.reduced_tax_rate,
    zero: 0,
    exempt: 0,
  };
  return new Map(items.map((item) => [item.id, rates[item.tax_category]]));
});

/**
 * The tax on the lines, once the tab discount has been shared out over them. Charges and fees carry none.
 * `private.tab_tax` is the same rule, for a table's bill.
 */
export function orderTaxMinor(lines: readonly TabDraftItem[], netMinor: number, menu: MenuSnapshot): number {
  const subtotalMinor = sumBy(lines, (line) => line.totalMinor);
  if (subtotalMinor <= 0) return 0;
  const rates = taxRatesByItem(menu);
  let unsharedMinor = netMinor;
  let taxMinor = 0;
  for (const [index, line] of lines.entries()) {
    const isLast = index === lines.length - 1;
    const share = isLast ? unsharedMinor : Math.floor((line.totalMinor * netMinor) / subtotalMinor);
    unsharedMinor -= share;
    const rate = rates.get(line.itemId) ?? 0;
    if (!Number.isFinite(rate) || rate <= 0) continue;
    taxMinor += Math.round((share * rate) / (menu.restaurant.tax_inclusive_pricing ? 100 + rate : 100));
  }
  return taxMinor;
}

export function taxLabelOf(restaurant: MenuRestaurant | undefined): string {
  return restaurant?.tax_abbreviation?.trim() || restaurant?.tax_name?.trim() || 'Tax';
}
