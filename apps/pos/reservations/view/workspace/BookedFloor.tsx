/*
 * Shows the room's floor plan with the day's bookings drawn over it, and passes taps on tables to
 * the workspace. The loaded bookings are narrowed to the cursor's date and go into an overlay,
 * which receives the cursor itself to follow the time. The room and the camera props pass straight
 * through to the canvas.
 */
import { useCallback, useMemo } from 'react';
import { FloorCanvas } from '@/floor/view/canvas/FloorCanvas';
import type { FloorCanvasProps } from '@/floor/view/canvas/floorCanvasProps';
import { useStore } from '@/lib/useStore';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useTheme } from '@/ui/theme/useTheme';
import { tapTable } from '../../data/workspace/tableAssignment';
import type { Workspace } from '../../data/workspace/workspace';
import { SEATED_TABLE_COLOR } from '../../model/statusLabels';
import { bookingsOfDay } from '../../model/workspace/tableChoice';
import { useCursorField } from '../scrub/useCursorField';
import { useReservations } from '../useReservations';
import { ReservationFloorOverlay } from './ReservationFloorOverlay';

const BADGE_COLORS = {
  dark: { expectedColor: '#454B59', expectedTextColor: '#FFFFFF', initialsBackgroundColor: '#4096FF' },
  light: { expectedColor: '#CFD2DB', expectedTextColor: '#000000', initialsBackgroundColor: '#65A2EB' },
};

interface BookedFloorProps extends Pick<FloorCanvasProps, 'room' | 'initialCamera' | 'onCamera'> {
  workspace: Workspace;
}

/** The room, with who holds each table at the cursor's time. */
export function BookedFloor({ workspace, ...canvas }: BookedFloorProps) {
  const { room } = canvas;
  const { store, bookings, cursor } = workspace;
  const { colors, mode } = useTheme();
  const isVisible = useScreenVisible();
  const loaded = useReservations(bookings).rows;
  const date = useCursorField(cursor, 'date');
  // Moving the cursor within one day leaves this list as it is, so the overlay is rebuilt when the
  // date or the loaded bookings change, not at each minute of a scrub.
  const rows = useMemo(() => bookingsOfDay(loaded, date), [loaded, date]);
  const selectedTableId = useStore(store, (state) => state.selectedTableId);
  const busy = useStore(store, (state) => state.busy);
  const onSelect = useCallback((tableId: string) => tapTable(workspace, tableId), [workspace]);

  // `busy` and the screen's visibility are kept out of the overlay and go to the canvas alone.
  // Blocking taps during a write therefore does not make a new overlay element.
  const overlay = useMemo(
    () => (
      <ReservationFloorOverlay
        {...{ room, rows, cursor, selectedTableId }}
        {...BADGE_COLORS[mode]}
        glassMode={mode}
        positiveColor={SEATED_TABLE_COLOR}
        negativeColor={colors.negativeColor}
      />
    ),
    [room, rows, cursor, selectedTableId, mode, colors],
  );
  return (
    <FloorCanvas
      {...canvas}
      showZoomControls={false}
      selectedId={selectedTableId}
      disabled={busy || !isVisible}
      serviceOverlay={overlay}
      onSelect={onSelect}
    />
  );
}
