/*
 * Gathers the delivery settings for saving, and words a pricing that is only shown. Saving draws
 * on two sources: switches and schedules come from the settings record, while the pricing comes
 * from the draft that holds the typed texts. Either validation may throw, in which case nothing is
 * returned to save.
 */
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { AddressLookups } from '../addressLookup';
import { type DeliveryAvailability, validateDeliveryAvailability } from './deliveryAvailability';
import type { DeliveryPricing } from './deliveryPricing';
import { type DistanceField, displayDeliveryDistanceValue } from './distanceTexts';
import { type DeliveryPricingDraft, readDeliveryPricingDraft } from './pricingDraft';

export interface DeliverySettingsRecord extends DeliveryAvailability, Partial<AddressLookups> {
  auto_accept_delivery_orders?: boolean;
  auto_accept_pickup_orders?: boolean;
  pricing?: Partial<DeliveryPricing>;
  /** The pricing is set elsewhere, and only shown here. */
  pricingManaged?: boolean;
}

/** The editable fields, checked. Fails with a sentence for the owner. */
export function settingsToSave(settings: DeliverySettingsRecord, draft: DeliveryPricingDraft) {
  // Fields are named one by one, so pricingManaged and other extras on the record are not passed
  // on. The record's own pricing is ignored in favour of the draft.
  return {
    ...validateDeliveryAvailability(settings),
    customer_address_lookup: settings.customer_address_lookup,
    pos_address_lookup: settings.pos_address_lookup,
    auto_accept_delivery_orders: settings.auto_accept_delivery_orders,
    auto_accept_pickup_orders: settings.auto_accept_pickup_orders,
    pricing: readDeliveryPricingDraft(draft),
  };
}

export function managedPricingSentence(pricing: Partial<DeliveryPricing>, currency: string): string {
  // Falls back to kilometres, unlike defaultDeliveryPricing, which uses miles.
  const unit = pricing.distance_unit ?? 'km';
  const price = (minor = 0) => formatMinorCurrency(minor, currency);
  // The stored miles are converted for display: 0.5 becomes "0.8 km". An absent distance reads as
  // 0, as an absent price does.
  const distance = (field: DistanceField) =>
    `${displayDeliveryDistanceValue(field, String(pricing[field] ?? 0), unit)} ${unit}`;
  const base = `${price(pricing.base_fee_minor)} for the first ${distance('included_miles')}`;
  const step = `${price(pricing.increment_fee_minor)} per additional ${distance('distance_increment_miles')}`;
  return `${base}, then ${step}, rounded up.`;
}
