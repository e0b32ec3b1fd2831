import type { MenuRestaurant } from '@/menu/model/menuSnapshot';

export type ServiceCharge = NonNullable<MenuRestaurant['service_charge_pos']>;

const rateFormat = new Intl.NumberFormat('en-GB', { maximumFractionDigits: 2 });

/** The restaurant's service charge, or null when it has none. */
export function serviceChargeOf(restaurant: MenuRestaurant | undefined): ServiceCharge | null {
  if (!restaurant) return null;
  const charge = restaurant.service_charge_pos ?? {
    type: restaurant.service_charge_type ?? 'percentage',
    rate: restaurant.service_charge_rate ?? 0,
    amount: restaurant.service_charge_amount ?? 0,
  };
  const size = charge.type === 'amount' ? charge.amount : charge.rate;
  return Number.isFinite(size) && size > 0 ? charge : null;
}

/** `private.tab_service_charge` is the same rule, for a table's bill. */
export function serviceChargeMinor(netMinor: number, charge: ServiceCharge | null): number {
  if (!charge || netMinor <= 0) return 0;
  return Math.round(charge.type === 'amount' ? charge.amount : (netMinor * charge.rate) / 100);
}

export function serviceChargeLabelOf(charge: ServiceCharge | null): string {
  return charge?.type === 'percentage'
    ? `Service charge (${rateFormat.format(charge.rate)}%)`
    : 'Service charge';
}
