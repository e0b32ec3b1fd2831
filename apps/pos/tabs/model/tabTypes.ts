/** How an order is fulfilled, as a tab stores it. */
export type OrderType = 'dine_in' | 'quick_tab' | 'to_go' | 'pickup' | 'delivery';

/** A choice of the new-tab menu. Full service starts a walk-in and is never stored on a tab. */
export type NewOrderType = OrderType | 'dine_in_full_service';

export const tabTypeLabels: Record<OrderType, string> = {
  dine_in: 'Dine in',
  quick_tab: 'Quick tab',
  to_go: 'Takeaway',
  pickup: 'Pickup',
  delivery: 'Delivery',
};

/** The key order is the order of the new-tab menu. */
export const newOrderTypeLabels: Record<NewOrderType, string> = {
  dine_in_full_service: 'Eat here (full service)',
  ...tabTypeLabels,
  dine_in: 'Eat here (quick service)',
};

/** The customer of a pickup or delivery tab. Pickups leave the address and instructions empty. */
export type DeliveryDetails = {
  name: string;
  /** International form: "+" and 8 to 15 digits. */
  phone: string;
  address: string;
  instructions: string;
  deliveryFeeMinor?: number;
  customerStatus?: 'new' | 'returning';
  customerGroup?: 'vip' | 'regular';
};

/** What the restaurant remembers of a phone number. The fee belongs to the remembered address. */
export type DeliveryCustomer = Omit<DeliveryDetails, 'phone'>;

const MAX_LENGTHS = [
  ['name', 200],
  ['phone', 50],
  ['address', 1000],
  ['instructions', 2000],
] as const;

/** Trims and checks the details of a delivery; pickups do not pass through here. */
export function normalizeDeliveryDetails(input: Partial<DeliveryDetails>): DeliveryDetails {
  const details: DeliveryDetails = {
    name: input.name?.trim() ?? '',
    phone: input.phone?.trim() ?? '',
    address: input.address?.trim() ?? '',
    instructions: input.instructions?.trim() ?? '',
  };
  if (input.customerStatus) details.customerStatus = input.customerStatus;
  if (input.customerGroup) details.customerGroup = input.customerGroup;
  if (input.deliveryFeeMinor !== undefined) details.deliveryFeeMinor = input.deliveryFeeMinor;

  if (!details.name || !details.phone || !details.address) {
    throw new Error('Enter the customer name, phone number and delivery address.');
  }
  if (MAX_LENGTHS.some(([field, max]) => details[field].length > max)) {
    throw new Error('The delivery details are too long.');
  }
  return details;
}
