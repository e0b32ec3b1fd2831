import { memo, useMemo, useState } from 'react';
import type { FloorRoom } from '@/floor/model/floorRecords';
import type { TableFrame } from '@/floor/model/tables/tableFrames';
import { useInitialsFont, useTableLabelFont } from '@/floor/view/drawing/useCanvasFont';
import type { StatusColors } from '@/floor/view/overlay/drawTableStatus';
import { type MinuteCursor, TableOverlay } from '@/floor/view/overlay/TableOverlay';
import { groupBy } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import { type TableBooking, tableFrames } from '../../model/bookingFrames';

interface ReservationFloorOverlayProps extends StatusColors {
  room: FloorRoom;
  /** Of any room. Each is drawn beforehand, so give only those that the cursor is near. */
  rows: readonly TableBooking[];
  cursor: MinuteCursor;
  selectedTableId?: string;
}

/** The canvas's service overlay in the reservations workspace: who holds each table at the cursor's time. */
export const ReservationFloorOverlay = memo(function ReservationFloorOverlay(
  props: ReservationFloorOverlayProps,
) {
  const { room, rows, selectedTableId, ...look } = props;
  const font = useTableLabelFont();
  const initialsFont = useInitialsFont();
  // A table whose bookings have not changed keeps its frames, and so its pictures.
  const [lastFrames] = useState(() => new Map<string, TableFrame[]>());
  const timelines = useMemo(() => {
    const byTable = groupBy(rows, (row) => row.table_id);
    return room.tables.flatMap((table) => {
      const bookings = byTable.get(table.id);
      if (!bookings) return [];
      const frames = reuseJsonSnapshot(lastFrames.get(table.id) ?? [], tableFrames(bookings));
      lastFrames.set(table.id, frames);
      return { table, frames };
    });
  }, [room.tables, rows, lastFrames]);

  return timelines.map(({ table, frames }) => (
    <TableOverlay
      key={table.id}
      {...look}
      table={table}
      frames={frames}
      font={font}
      initialsFont={initialsFont}
      selected={table.id === selectedTableId}
    />
  ));
});
