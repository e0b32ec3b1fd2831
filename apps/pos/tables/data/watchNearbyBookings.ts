import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { object, text } from '@/lib/looseValues';
import { patchStore, type Store } from '@/lib/store';
import { addDays } from '@/lib/zonedTime';
import { loadWindow } from '@/reservations/data/reservationApi';
import type { Booking } from '@/reservations/model/booking';
import { restaurantNow } from '@/reservations/model/reservationTime';
import { startLiveRead } from './liveRead';

export type NearbyBookings = { data: { timezone: string; reservations: Booking[] } | null; error: string };

async function loadTimezone(restaurantId: string, signal: AbortSignal): Promise<string> {
  const query = getSupabaseClient().from('restaurants').select('timezone').eq('id', restaurantId).single();
  return text(object(await answerOf(query, signal)).timezone) || 'UTC';
}

/** Keeps the bookings of yesterday, today and tomorrow current, as the backend has them. */
export function watchNearbyBookings(restaurantId: string, bookings: Store<NearbyBookings>): Unsubscribe {
  let timezone = '';
  patchStore(bookings, { error: '' });
  return startLiveRead({
    async read(signal) {
      timezone ||= await loadTimezone(restaurantId, signal);
      const today = restaurantNow(timezone).date;
      return {
        timezone,
        reservations: await loadWindow(restaurantId, addDays(today, -1), addDays(today, 1), signal),
      };
    },
    onValue: (data) =>
      patchStore(bookings, { data: reuseJsonSnapshot(bookings.get().data, data), error: '' }),
    onFailure: (error) =>
      patchStore(bookings, { error: errorMessage(error, 'Could not load table availability.') }),
    gatherMs: 0,
    watch: (refresh) => [
      watchRealtime({
        name: `table-drawer-reservations:${restaurantId}`,
        table: 'restaurant_reservations',
        filter: `restaurant_id=eq.${restaurantId}`,
        refresh,
      }),
    ],
  });
}
