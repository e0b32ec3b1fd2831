import { loadService } from '@/reservations/data/reservationService';
import { nightOf } from '@/reservations/model/availability/serviceHours';
import { emptyDraft } from '@/reservations/model/bookingDraft';
import { restaurantNow } from '@/reservations/model/reservationTime';
import type { DeliveryCustomer } from '@/tabs/model/tabTypes';
import { lookupDeliveryCustomer, lookupPickupCustomer } from '../customerLookup';

export async function findCaller(restaurantId: string, phone: string): Promise<DeliveryCustomer | null> {
  const [forDelivery, forPickup] = await Promise.all([
    lookupDeliveryCustomer(restaurantId, phone),
    lookupPickupCustomer(restaurantId, phone),
  ]);
  return forDelivery ?? forPickup;
}

/** What the booking form starts with: the first experience on offer, and its service today, in whichever room has a table. */
export async function loadCallerBooking(
  restaurantId: string,
  guest: { guest_name: string; guest_phone: string },
  signal: AbortSignal,
) {
  const { experiences, timezone } = await loadService(restaurantId, signal);
  const experience = experiences.find(({ active }) => active);
  const night = nightOf(restaurantNow(timezone), experience);
  const draft = emptyDraft(night, '12:00', null, experience);
  return { initial: { ...draft, ...guest }, experiences, timezone, hidesPastTimes: true };
}
