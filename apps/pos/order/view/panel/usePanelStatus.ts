import { useEffect, useMemo, useState } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import type { LeaseStatus } from '../../data/lease/tabLease';
import type { LeaseTrouble, PanelStatus } from './panelProps';

/** Even on a slow line an order is claimed and read sooner than this, and should not make the panel blink at each opening. */
const CONNECTING_GRACE_MS = 5_000;

function troubleOf({ state }: LeaseStatus): LeaseTrouble | null {
  if (state === 'owned') return null;
  if (state === 'taken') return 'anotherDevice';
  return state === 'lost' ? 'leaseLost' : 'connecting';
}

function useUnhurried(trouble: LeaseTrouble | null): LeaseTrouble | null {
  const [shown, setShown] = useState<LeaseTrouble | null>(null);
  useEffect(() => {
    if (trouble !== 'connecting') return setShown(trouble);
    const grace = setTimeout(() => setShown(trouble), CONNECTING_GRACE_MS);
    return () => clearTimeout(grace);
  }, [trouble]);
  return trouble === 'connecting' ? shown : trouble;
}

export function usePanelStatus(desk: OrderDesk): PanelStatus {
  const { order, lease, isActive, loading, busy, guestCountSaving, openingTable, error } = useStore(
    desk.state,
  );
  // A hidden screen keeps no lease, and should not come back showing that it is connecting.
  const leaseTrouble = useUnhurried(order.tab && isActive ? troubleOf(lease) : null);
  const editBlocked = !lease.editable;
  const unread = loading && order.lines.length === 0;

  return useMemo(
    () => ({
      loading,
      unread,
      busy,
      editBlocked,
      leaseTrouble,
      guestCountSaving,
      openingTable,
      error,
    }),
    [loading, unread, busy, editBlocked, leaseTrouble, guestCountSaving, openingTable, error],
  );
}
