import { useEffect, useMemo, useState } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import type { LeaseStatus } from '../../data/lease/tabEditingLock';
import type { PanelLock, PanelStatus } from './panelProps';

/** Even on a slow line a claim is answered sooner than this, and should not make the panel blink at every new order. */
const CONNECTING_GRACE_MS = 1_000;

function lockOf({ state }: LeaseStatus): PanelLock | null {
  if (state === 'owned' || state === 'free') return null;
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
  const { order, lease, isActive, comingOrder, busy, guestCountSaving, openingTable, error, ...state } =
    useStore(desk.state);
  const loading = comingOrder?.by ?? null;
  const astray = comingOrder ? null : (state.astray?.reason ?? null);
  // A hidden screen keeps no lease, and should not come back showing that it is connecting.
  const leaseLock = useUnhurriedLock(order.tab && isActive && !loading ? lockOf(lease) : null);
  // Its overlay would cover the message that staff must close before they can go on.
  const lock = astray ? null : leaseLock;
  const editBlocked = !lease.editable;
  const comingTitle = comingOrder?.by === 'desk' ? comingOrder.title : null;

  return useMemo(
    () => ({
      loading,
      comingTitle,
      busy,
      editBlocked,
      lock,
      guestCountSaving,
      openingTable,
      error: astray ? `${astray} Close this message to go on here.` : error,
      isAstray: astray !== null,
    }),
    [loading, comingTitle, busy, editBlocked, lock, guestCountSaving, openingTable, astray, error],
  );
}
