import { useMemo } from 'react';
import { displayedRoom } from '@/floor/data/plan/floorPlanState';
import { useStore } from '@/lib/useStore';
import { useTheme } from '@/ui/theme/useTheme';
import type { TableService } from '../../data/service/tableService';
import { partyDetails, sessionAtTable, type TableSession, tablesOfSession } from '../../model/tableSession';
import { SessionFloorOverlay } from '../overlays/SessionFloorOverlay';
import type { FloorService } from './RoomContent';

/** What table service draws on the floor, and what its taps do. */
export function useServiceCanvas(service: TableService, sessions: TableSession[]): FloorService {
  const { mode } = useTheme();
  const room = useStore(service.plan.store, displayedRoom);
  const selectedId = useStore(service.plan.store, (state) => state.selectedId);
  const toJoin = useStore(service.store, ({ selection }) =>
    selection?.kind === 'join' ? selection.tableIds : null,
  );
  const disabled = useStore(service.store, ({ busy, separation }) => busy || separation !== null);

  const groups = useMemo(() => {
    const all = sessions.map(tablesOfSession);
    return { serviceLabelTableIds: all.flat(), joinedTableGroups: all.filter((group) => group.length > 1) };
  }, [sessions]);
  const selectedTableIds = toJoin ?? groups.joinedTableGroups.find((group) => group.includes(selectedId));
  const selectedSession = sessionAtTable(sessions, selectedId);

  const serviceOverlay = useMemo(
    () =>
      room && (
        <SessionFloorOverlay
          tables={room.tables}
          sessions={sessions}
          mode={mode}
          selectedTableIds={selectedTableIds ?? [selectedId]}
        />
      ),
    [room, sessions, mode, selectedTableIds, selectedId],
  );

  return {
    ...groups,
    selectedTableIds,
    selectedTableDetails: selectedSession && partyDetails(selectedSession),
    serviceOverlay,
    disabled,
    onSelect: service.selectServiceTable,
  };
}
