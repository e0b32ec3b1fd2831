import { useEffect, useMemo, useState } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import type { LeaseStatus } from '../../data/lease/tabEditingLock';
import type { PanelLock, PanelStatus } from './panelProps';

/** Even on a slow line a claim is answered sooner than this, and should not make the panel blink at every new order. */
const CONNECTING_GRACE_MS = 1_000;

function lockOf({ state }: LeaseStatus): PanelLock | null {
  if (state === 'owned') return null;
  if (state === 'locked') return 'anotherDevice';
  return state === 'lost' ? 'leaseLost' : 'connecting';
}

function useUnhurriedLock(lock: PanelLock | null): PanelLock | null {
  const [shown, setShown] = useState<PanelLock | null>(null);
  useEffect(() => {
    if (lock !== 'connecting') return setShown(lock);
    const grace = setTimeout(() => setShown(lock), CONNECTING_GRACE_MS);
    return () => clearTimeout(grace);
  }, [lock]);
  return lock === 'connecting' ? shown : lock;
}

export function usePanelStatus(desk: OrderDesk): PanelStatus {
  const { order, lease, isActive, loading, switchingOrder, busy, guestCountSaving, openingTable, error } =
    useStore(desk.state);
  // A hidden screen keeps no lease, and should not come back showing that it is connecting.
  const lock = useUnhurriedLock(order.tab && isActive && !loading ? lockOf(lease) : null);
  const editBlocked = !lease.editable;

  return useMemo(
    () => ({ loading, switchingOrder, busy, editBlocked, lock, guestCountSaving, openingTable, error }),
    [loading, switchingOrder, busy, editBlocked, lock, guestCountSaving, openingTable, error],
  );
}
