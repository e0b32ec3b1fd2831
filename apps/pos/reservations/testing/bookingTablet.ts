/*
 * Sets up a restaurant on a test backend and a signed-in tablet that works against it, for tests
 * of the whole path from the app's data modules to the stored rows. Create the restaurant first
 * and pass it to `bookingTablet`; each call makes a device with its own id, so several tablets can
 * share one restaurant. `stored` reads what the database holds, while the tablet's methods go
 * through the app.
 */
import { randomUUID } from 'node:crypto';
import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { Booking } from '../model/booking';
import { DAY } from './bookingFixtures';

/**
 * This is 11:30 in UTC, on the fixtures' day.
 */
export const NOON = `${DAY}T12:30:00+01:00`;
/**
 * For calls that require a signal. The controller is not kept, so nothing can abort it.
 */
export const neverAborted = new AbortController().signal;

/** Rooms, tables and experiences, with no bookings yet. */
export async function unbookedRestaurant() {
  const restaurant = await createRestaurant({ only: ['floor', 'reservations'], now: NOON });
  const { sql, restaurantId, seeded } = restaurant;
  // Clears the bookings that the seeding may have made, so that `stored` returns just those of the
  // test.
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
  return {
    ...restaurant,
    // The name must be a seeded one: the cast hides the undefined that any other gives.
    table: (name: string) => seeded.floor.tableIds[name] as string,
    stored: () =>
      sql.value<Booking[]>(
        `select coalesce(json_agg(booking order by guest_name), '[]')
         from restaurant_reservations booking where restaurant_id = $1`,
        [restaurantId],
      ),
  };
}

/**
 * Imported on demand, because `startUnlocked` takes the loader and calls for the modules at each
 * start.
 */
const loadModules = async () => ({
  ...(await import('@/backend/posConnection')),
  ...(await import('@/platform/largeValues')),
  ...(await import('@/printing/data/printers/printerRoles')),
  ...(await import('../data/reservationService')),
  ...(await import('../data/reservationCache')),
  ...(await import('../data/bookingWrites')),
  ...(await import('../data/journal/journalRegistry')),
  ...(await import('../data/journal/reservationSync')),
  ...(await import('../data/journal/refusalNotices')),
  ...(await import('../data/ReservationStore')),
  ...(await import('@/ui/notices/showNotices')),
});

/** A running tablet that has loaded the settings and the day. `app` is replaced by each restart. */
export async function bookingTablet(restaurant: TestRestaurant) {
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant, { deviceId: randomUUID() });
  const tablet = {
    device,
    app: await device.startUnlocked(loadModules),
    // Starts the app without repeating the loads below. Read `tablet.app` afresh afterwards, since
    // a reference taken earlier still points to the old modules.
    async restart() {
      tablet.app = await device.startUnlocked(loadModules);
    },
    /** Twice, because the first call may only join a pass that began during an outage. */
    async sync() {
      await tablet.app.syncReservations(restaurantId);
      await tablet.app.syncReservations(restaurantId);
    },
    reload: () => tablet.app.loadWindow(restaurantId, DAY, DAY, neverAborted),
    seat: (id: string) =>
      tablet.app.seatBooking(restaurantId, id, device.register.registerId, device.register.staffId),
    // The unchanged booking goes along as the one that the edit started from.
    edit: (booking: Booking, change: Partial<Booking>) =>
      tablet.app.saveBooking(restaurantId, { ...booking, ...change }, booking),
    status: () => tablet.app.syncStatus(restaurantId).get(),
  };
  await tablet.app.loadService(restaurantId, neverAborted);
  await tablet.reload();
  return tablet;
}

export type BookingTablet = Awaited<ReturnType<typeof bookingTablet>>;
