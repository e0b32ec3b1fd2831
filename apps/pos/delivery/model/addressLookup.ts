export type AddressLookupMode = 'autocomplete' | 'postcode';

export interface AddressLookups {
  customer_address_lookup: AddressLookupMode;
  pos_address_lookup: AddressLookupMode;
}

export interface DeliveryLookupSettings {
  countryCode: string;
  mode: AddressLookupMode;
}

export interface PlacePrediction {
  placeId: string;
  text: string;
  /** Selects an address that the postcode lookup found. */
  postcodeToken?: string;
}

export interface Coordinates {
  latitude: number;
  longitude: number;
}

export interface DeliveryPlace extends Coordinates {
  formattedAddress: string;
}

export const deliveryAddressLookupFields: {
  key: keyof AddressLookups;
  title: string;
  description: string;
}[] = [
  {
    key: 'customer_address_lookup',
    title: 'Online address lookup',
    description: 'Choose how customers find their address when they order online.',
  },
  {
    key: 'pos_address_lookup',
    title: 'POS address lookup',
    description: 'Choose how staff find the address of a delivery order.',
  },
];

export const deliveryAddressLookupOptions: { value: AddressLookupMode; label: string }[] = [
  { value: 'autocomplete', label: 'Address search' },
  { value: 'postcode', label: 'Postcode lookup' },
];

export const isUkRestaurant = (countryCode: string): boolean => /^(GB|UK)$/i.test(countryCode.trim());

/** The choices in force. Postcodes can be looked up in the UK only, whatever was saved. */
export function readDeliveryAddressLookup(
  countryCode: string,
  settings: Partial<Record<keyof AddressLookups, unknown>>,
): AddressLookups {
  const modeOf = (saved: unknown) =>
    saved === 'postcode' && isUkRestaurant(countryCode) ? 'postcode' : 'autocomplete';
  return {
    customer_address_lookup: modeOf(settings.customer_address_lookup),
    pos_address_lookup: modeOf(settings.pos_address_lookup),
  };
}

/** An address without the case, punctuation and country name in which two spellings of it may differ. */
export function comparableAddress(address: string): string {
  return address
    .toLowerCase()
    .replace(/,?\s+(uk|united kingdom|great britain)\s*$/, '')
    .replace(/[.,]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}
