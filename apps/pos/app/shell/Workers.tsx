import { useEffect } from 'react';
import { watchCallers } from '@/delivery/data/caller-id/callerQueue';
import { useTicketFireScheduler } from '@/kitchen/view/useTicketFireScheduler';
import type { Unsubscribe } from '@/lib/listeners';
import { holdOrderDesks } from '@/order/data/desk/tillDesks';
import { useCustomerDisplay } from '@/order/view/customer-display/useCustomerDisplay';
import { watchUnansweredCheckouts } from '@/payments/data/checkouts/unsettledCheckouts';
import { watchPendingLinks } from '@/payments/data/links/pendingLinks';
import { useOnlineReceiptPrinting } from '@/printing/view/useOnlineReceiptPrinting';
import { watchReservationRefusals } from '@/reservations/data/journal/refusalNotices';
import { startReservationSync } from '@/reservations/data/journal/reservationSync';
import { selectedLocationId, setUpLocationId, staffedLocationId } from '@/session/model/authState';
import { useAuth } from '@/session/view/useAuth';
import { useUpdates } from '@/settings/view/updates/useUpdates';
import { watchUnansweredTablePayments } from '@/tables/data/bill/settleTablePayment';
import { useHasPassed } from '@/ui/useHasPassed';
import { watchDataUpdates } from './data/dataUpdates';
import { watchStaffRequests } from './data/staffRequestNotices';
import { isGateWaiting, isSafeToReload } from './model/gate';

const FIRST_PAINT_MS = 100;
const LONGEST_HOLD_MS = 2_000;

/** Runs a worker for as long as it is given the same location. */
function useWorker(start: (restaurantId: string) => Unsubscribe, restaurantId: string | null) {
  useEffect(() => (restaurantId ? start(restaurantId) : undefined), [start, restaurantId]);
}

/**
 * The app's background work, each piece with the location it works for, or null while it must rest. Work that has
 * to go on behind the PIN pad takes `setUpLocationId`.
 */
export function Workers() {
  const selectedLocation = useAuth(selectedLocationId);
  const staffedLocation = useAuth(staffedLocationId);
  const setUp = useAuth(setUpLocationId);
  // Opening databases, sockets and sounds would hold up the first screen, so it gets a head start, but never a long one.
  const hasStartedUp = useHasPassed(useAuth(isGateWaiting) ? LONGEST_HOLD_MS : FIRST_PAINT_MS);
  const setUpLocation = hasStartedUp ? setUp : null;
  const startedLocation = hasStartedUp ? selectedLocation : null;

  useWorker(watchDataUpdates, startedLocation);
  useWorker(startReservationSync, setUpLocation);
  useWorker(holdOrderDesks, selectedLocation);
  useWorker(watchUnansweredCheckouts, setUpLocation);
  useWorker(watchUnansweredTablePayments, setUpLocation);
  useWorker(watchPendingLinks, selectedLocation);
  useWorker(watchCallers, staffedLocation);
  useWorker(watchReservationRefusals, staffedLocation);
  useWorker(watchStaffRequests, staffedLocation);
  useTicketFireScheduler(setUpLocation);
  useCustomerDisplay(startedLocation);
  useUpdates(useAuth(isSafeToReload));
  useOnlineReceiptPrinting(setUpLocation);
  return null;
}
