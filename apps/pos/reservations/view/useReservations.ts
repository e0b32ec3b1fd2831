/*
 * Lets components read the reservation store and the sync status of a restaurant, and draws them
 * again when either changes.
 */
import { useSyncExternalStore } from 'react';
import { useStore } from '@/lib/useStore';
import { type ReservationSyncSnapshot, syncStatus } from '../data/journal/journalRegistry';
import type { ReservationStore, ReservationStoreSnapshot } from '../data/ReservationStore';

export function useReservations(store: ReservationStore): ReservationStoreSnapshot {
  // Both functions are passed on their own, without the store as their receiver, and React needs
  // the same snapshot back until something has changed.
  return useSyncExternalStore(store.subscribe, store.getSnapshot);
}

export function useReservationSync(restaurantId: string): ReservationSyncSnapshot {
  return useStore(syncStatus(restaurantId));
}
