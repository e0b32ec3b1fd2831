import { callRpc } from '@/backend/rpc';
import type { DeliveryCustomer } from '@/tabs/model/tabTypes';

const customerLookup = (name: string) => async (restaurantId: string, phone: string) =>
  (await callRpc(name, { p_restaurant_id: restaurantId, p_phone: phone })) as DeliveryCustomer | null;

export const lookupDeliveryCustomer = customerLookup('lookup_pos_delivery_customer');
export const lookupPickupCustomer = customerLookup('lookup_pos_pickup_customer');
