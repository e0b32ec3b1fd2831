import { whenOnline } from '@/app/backend/posConnection';
import { listRooms } from '@/floor/data/floorRooms';
import { loadService } from '@/reservations/data/reservationService';
import { nightOf } from '@/reservations/model/availability/serviceHours';
import { emptyDraft } from '@/reservations/model/bookingDraft';
import { usesRoom } from '@/reservations/model/experience';
import { restaurantNow } from '@/reservations/model/reservationTime';
import type { DeliveryCustomer } from '../../model/tabTypes';
import { lookupDeliveryCustomer, lookupPickupCustomer } from '../customerLookup';

export async function findCaller(restaurantId: string, phone: string): Promise<DeliveryCustomer | null> {
  const [forDelivery, forPickup] = await Promise.all([
    lookupDeliveryCustomer(restaurantId, phone),
    lookupPickupCustomer(restaurantId, phone),
  ]);
  return forDelivery ?? forPickup;
}

/** What the booking form starts with: the first experience on offer, its service today and the first of its rooms. */
export async function loadCallerBooking(
  restaurantId: string,
  guest: { guest_name: string; guest_phone: string },
  signal: AbortSignal,
) {
  const [{ experiences, timezone }, rooms] = await Promise.all([
    loadService(restaurantId, signal),
    // During an outage the booking names no room, and any table will do.
    whenOnline(() => listRooms(restaurantId)).catch(() => []),
  ]);
  const experience = experiences.find(({ active }) => active);
  const room = rooms.find(({ id }) => !experience || usesRoom(experience, id));
  const night = nightOf(restaurantNow(timezone), experience);
  const draft = emptyDraft(night, '12:00', room?.id, experience);
  return { initial: { ...draft, ...guest }, experiences, timezone };
}
