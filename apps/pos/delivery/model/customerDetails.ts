import { internationalNumber, isInternationalNumber } from '@/lib/phoneNumbers';
import type { DeliveryCustomer, DeliveryDetails } from '@/tabs/model/tabTypes';

const digitsOf = (phone: string) => phone.replace(/\D/g, '');

/**
 * "+" and the digits of a phone entry, or null unless it is a number with its country code. A zero that is dialled only
 * inside the country is left out, or a known customer would not be found.
 */
export function lookupNumber(entry: string): string | null {
  return isInternationalNumber(entry) ? internationalNumber(entry) || `+${digitsOf(entry)}` : null;
}

/** What the tab already holds for this number wins over what is remembered of the customer. */
export function mergeCustomer(
  phone: string,
  customer: DeliveryCustomer | null,
  held: DeliveryDetails | null,
): DeliveryDetails {
  const previous = held && digitsOf(held.phone) === digitsOf(phone) ? held : null;
  const addressed = previous?.address ? previous : customer;
  return {
    name: previous?.name || customer?.name || '',
    phone,
    address: addressed?.address ?? '',
    instructions: previous?.instructions || customer?.instructions || '',
    deliveryFeeMinor: addressed?.deliveryFeeMinor,
    // A first order makes its customer known, and must not count as their second when its type changes.
    customerStatus: previous?.customerStatus ?? customer?.customerStatus ?? (customer ? 'returning' : 'new'),
    customerGroup: customer?.customerGroup ?? previous?.customerGroup,
  };
}

export function pickupDetails(details: DeliveryDetails): DeliveryDetails {
  return { ...details, name: details.name.trim(), address: '', instructions: '' };
}
