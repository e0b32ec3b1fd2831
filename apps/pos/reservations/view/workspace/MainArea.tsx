/*
 * Fills the main part of the screen with the calendar, the floor, or a notice that explains why
 * neither can be shown. The store decides the view, while the host supplies the room and its
 * loading state. While staff are choosing a table, an overlay with a way to cancel lies on top of
 * whichever content is drawn.
 */
import { ActivityIndicator, View } from 'react-native';
import { TableSelectionOverlay } from '@/floor/view/overlay/TableSelectionOverlay';
import { useStore } from '@/lib/useStore';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { OfflineState } from '@/ui/OfflineState';
import { useBackPress } from '@/ui/screens/useBackPress';
import { useTheme } from '@/ui/theme/useTheme';
import { useHasPassed } from '@/ui/useHasPassed';
import { usePosOffline } from '@/ui/usePosOffline';
import type { Workspace } from '../../data/workspace/workspace';
import { NO_TABLE_CHOICE } from '../../data/workspace/workspaceState';
import { BookedFloor } from './BookedFloor';
import { CalendarArea } from './CalendarArea';
import type { ReservationsWorkspaceProps } from './useWorkspace';

interface MainAreaProps {
  workspace: Workspace;
  host: ReservationsWorkspaceProps;
}

/**
 * The floor stops waiting for the anchor date after this long, so settings that are slow or fail
 * to load do not hold it back.
 */
const LONGEST_WAIT_FOR_TIMELINE_MS = 500;

function Content({ workspace, host: { room, rooms, loading, initialCamera, onCamera } }: MainAreaProps) {
  const { colors } = useTheme();
  const offline = usePosOffline();
  const view = useStore(workspace.store, (state) => state.view);
  const hasDate = useStore(workspace.store, (state) => !!state.anchorDate);
  // A full room's first drawing holds up everything else, so the settings and the timeline go before it.
  const isFloorsTurn = useHasPassed(hasDate ? 0 : LONGEST_WAIT_FOR_TIMELINE_MS);

  if (offline && view === 'layout' && !room) return <OfflineState />;
  // Being offline lifts the wait for loading, since a room already at hand can still be drawn. The
  // check above has by then dealt with a layout view that has no room.
  if ((loading && !offline) || !isFloorsTurn) {
    return <ActivityIndicator color={colors.primaryText} style={layout.fill} />;
  }
  // A calendar view without a date falls through to the room.
  if (view === 'calendar' && hasDate) return <CalendarArea workspace={workspace} rooms={rooms} />;
  // The key mounts a new floor for each room, so that the room's own `initialCamera` applies.
  if (room) return <BookedFloor key={room.id} {...{ workspace, room, initialCamera, onCamera }} />;
  return (
    <View style={[layout.fill, layout.centered]}>
      <Label muted>No room available</Label>
    </View>
  );
}

export function MainArea(props: MainAreaProps) {
  const { store, set } = props.workspace;
  const selectingTable = useStore(store, (state) => state.selectingTable);
  // The back press and the overlay's own button share this, so both leave the table choice in the
  // same state.
  const cancel = () => set(NO_TABLE_CHOICE);
  useBackPress(cancel, selectingTable);
  return (
    <View style={layout.fill}>
      <Content {...props} />
      {selectingTable && <TableSelectionOverlay onCancel={cancel} />}
    </View>
  );
}
