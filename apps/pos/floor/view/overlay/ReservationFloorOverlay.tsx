/*
 * Shows one status overlay for each table of the room that has bookings. The rows are grouped by
 * table id, each table's group is turned into frames, and every overlay picks its frame by the
 * shared cursor. A table without bookings gets no overlay.
 */
import { memo, useMemo } from 'react';
import { groupBy } from '@/lib/collections';
import type { FloorRoom } from '../../model/floorRecords';
import { type TableBooking, tableFrames } from '../../model/tables/tableFrames';
import { useInitialsFont, useTableLabelFont } from '../drawing/useCanvasFont';
import type { StatusColors } from './drawTableStatus';
import { type MinuteCursor, TableOverlay } from './TableOverlay';

interface ReservationFloorOverlayProps extends StatusColors {
  room: FloorRoom;
  /** Of any date and any room. */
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
  // Kept between renders because new frames would make each memoised overlay record its pictures
  // again, for instance when only the selected table changes.
  const timelines = useMemo(() => {
    const byTable = groupBy(rows, (row) => row.table_id);
    return room.tables.flatMap((table) => {
      // Bookings for tables of other rooms are grouped too, but never looked up here.
      const bookings = byTable.get(table.id);
      return bookings ? { table, frames: tableFrames(bookings) } : [];
    });
  }, [room.tables, rows]);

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
