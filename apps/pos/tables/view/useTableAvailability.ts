import { type NearbyBookings, watchNearbyBookings } from '../data/watchNearbyBookings';
import { useLiveStore } from './useLiveStore';

/** The bookings that decide whether an empty table may take a walk-in. */
export function useTableAvailability(restaurantId: string) {
  return useLiveStore<NearbyBookings>(watchNearbyBookings, restaurantId, { data: null, error: '' });
}

export type AvailabilityState = ReturnType<typeof useTableAvailability>;
