import { useLayoutEffect, useMemo } from 'react';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { useStore } from '@/lib/useStore';
import { useReservationSync } from '@/reservations/view/useReservations';
import { useTill } from '@/session/view/useTill';
import { tableToOpen, walkInRequest } from '@/tabs/data/handOffs';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { useStableCallback } from '@/ui/useStableCallback';
import { createFloorArrivals, walkInToFollow } from '../../data/service/floorArrivals';
import { createTableService, type TableService } from '../../data/service/tableService';
import type { TableSession } from '../../model/tableSession';
import { useTableAvailability } from '../useTableAvailability';
import { useTableSessions } from '../useTableSessions';

const NONE: TableSession[] = [];

function useFloorArrivals(service: TableService) {
  const arrivals = useMemo(() => createFloorArrivals(service), [service]);
  const table = useStore(tableToOpen);
  const walkIn = useStore(walkInRequest);
  const followed = useStore(walkInToFollow)?.booking;
  const planState = useStore(service.plan.store);
  const drawerTableId = useStore(service.store, (state) => state.drawerTableId);
  const paying = useStore(service.store, (state) => state.payingSession);
  const { revision } = useReservationSync(service.plan.restaurantId);

  useVisibleEffect(() => arrivals.leave, [arrivals]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last four are what an arrival may be waiting for
  useVisibleEffect(() => {
    arrivals.advance(table, walkIn, followed);
  }, [arrivals, table, walkIn, followed, planState, drawerTableId, paying, revision]);
}

/** Table service on a floor plan, with the live sessions and bookings that it works on. */
export function useTableService(plan: FloorPlan) {
  const { register, staff } = useTill();
  const list = useTableSessions(plan.restaurantId);
  const availability = useTableAvailability(plan.restaurantId);
  const sessions = useStableCallback(() => list.sessions ?? NONE);
  const refresh = useStableCallback(() => {
    list.refresh();
    availability.refresh();
  });
  const service = useMemo(
    () => createTableService({ plan, registerId: register.id, staffId: staff.id, sessions, refresh }),
    [plan, register.id, staff.id, sessions, refresh],
  );

  useLayoutEffect(() => service.start(), [service]);
  useFloorArrivals(service);
  return {
    service,
    sessions: list.sessions ?? NONE,
    // Until the guests are known, a table only looks free.
    availability: list.sessions ? availability : { data: null, error: list.error, refresh },
  };
}
