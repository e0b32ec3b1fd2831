import { useEffect, useMemo, useState } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import type { LeaseStatus } from '../../data/lease/tabLease';
import type { LeaseTrouble, PanelStatus } from './panelProps';

/** Staff who hop between orders on a slow line wait this long while each is stored, claimed and read in its turn. */
const CONNECTING_GRACE_MS = 12_000;

function troubleOf({ state }: LeaseStatus): LeaseTrouble | null {
  if (state === 'owned') return null;
  if (state === 'taken') return 'anotherDevice';
  return state === 'lost' ? 'leaseLost' : 'connecting';
}

/** Each order has its own time to connect. */
function useUnhurried(desk: OrderDesk, trouble: LeaseTrouble | null): LeaseTrouble | null {
  const [shown, setShown] = useState({ desk, trouble: null as LeaseTrouble | null });
  useEffect(() => {
    const show = () => setShown({ desk, trouble });
    if (trouble !== 'connecting') return show();
    const grace = setTimeout(show, CONNECTING_GRACE_MS);
    return () => clearTimeout(grace);
  }, [desk, trouble]);
  if (trouble !== 'connecting') return trouble;
  return shown.desk === desk ? shown.trouble : null;
}

export function usePanelStatus(desk: OrderDesk): PanelStatus {
  const state = useStore(desk.state);
  const { order, lease, isActive, loading, guestCountSaving, openingTable, error } = state;
  const busy = state.busy || state.isCheckoutDue;
  // A hidden screen keeps no lease, and should not come back showing that it is connecting.
  const leaseTrouble = useUnhurried(desk, order.tab && isActive ? troubleOf(lease) : null);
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
