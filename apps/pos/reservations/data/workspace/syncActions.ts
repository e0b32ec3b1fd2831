import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { showNotices } from '@/ui/notices/showNotices';
import { BOOKING_SAVED } from '../announceBooking';
import { journalFor, type ReservationSyncSnapshot, syncStatus } from '../journal/journalRegistry';
import { retryRefused, syncReservations } from '../journal/reservationSync';
import { reportFailure, type Workspace } from './workspace';

const isWaiting = ({ pending, error }: ReservationSyncSnapshot) => pending > 0 && !error;

/** Says so whenever changes begin to wait for the backend. */
export function announcePendingChanges(restaurantId: string): Unsubscribe {
  return storeEffect(
    syncStatus(restaurantId),
    (status) => [isWaiting(status)],
    (status) => {
      if (!isWaiting(status)) return;
      const message = 'Syncing changes when connected';
      showNotices([{ kind: 'info', key: BOOKING_SAVED, title: 'Reservation saved', message }]);
    },
  );
}

export function refreshNow({ restaurantId, bookings }: Workspace): void {
  syncReservations(restaurantId, true).catch(reportFailure);
  void bookings.refresh();
}

export const retrySync = ({ restaurantId, run }: Workspace) => run(() => retryRefused(restaurantId));

export function askToDiscard({ restaurantId, bookings, set, select }: Workspace, operationId: string): void {
  set({
    confirmation: {
      title: 'Discard pending changes?',
      message:
        'This removes the failed change and later queued reservation changes on this device. Synced reservations are kept.',
      async action() {
        const journal = await journalFor(restaurantId);
        await journal.discard(operationId);
        select(null);
        await bookings.refresh();
      },
    },
  });
}
