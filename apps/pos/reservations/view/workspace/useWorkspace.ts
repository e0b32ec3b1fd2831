import { useEffect, useMemo } from 'react';
import { useSharedValue } from 'react-native-reanimated';
import type { FloorRoom, RoomSummary } from '@/floor/model/floorRecords';
import type { FloorCamera } from '@/lib/camera';
import { useStore } from '@/lib/useStore';
import { addDays } from '@/lib/zonedTime';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useRefreshEffect, useVisibleEffect } from '@/ui/screens/screenEffects';
import { useStableCallback } from '@/ui/useStableCallback';
import { loadReservationService } from '../../data/workspace/serviceSettings';
import { announcePendingChanges } from '../../data/workspace/syncActions';
import {
  createWorkspace,
  FAILURE_TITLE,
  type Workspace,
  type WorkspaceHost,
} from '../../data/workspace/workspace';
import { followedBooking, NO_TABLE_CHOICE } from '../../data/workspace/workspaceState';
import { PLACEHOLDER_POSITION } from '../../model/reservationCursor';
import { useReservations } from '../useReservations';

export interface ReservationsWorkspaceProps extends WorkspaceHost {
  restaurantId: string;
  room: FloorRoom | null;
  rooms: RoomSummary[];
  /** The host is loading the room. */
  loading: boolean;
  /** Where the room was last looked at from. */
  initialCamera?: FloorCamera;
  onCamera(roomId: string, camera: FloorCamera): void;
  onEditLayout(): void;
}

const DAYS_LOADED_AHEAD = 31;

/** The restaurant's workspace, with its settings and bookings kept current while the screen is shown. */
export function useWorkspace(props: ReservationsWorkspaceProps): Workspace {
  const { restaurantId, roomId, room } = props;
  const cursor = useSharedValue(PLACEHOLDER_POSITION);
  const host = useStableCallback(() => props);
  const workspace = useMemo(() => createWorkspace(restaurantId, cursor, host), [restaurantId, cursor, host]);
  const { bookings } = workspace;
  const anchorDate = useStore(workspace.store, (state) => state.anchorDate);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a saved layout may have other tables
  useRefreshEffect(() => loadReservationService(workspace), [workspace, room?.revision]);
  useRefreshEffect(() => bookings.watch(), [bookings]);
  useRefreshEffect(() => {
    if (anchorDate) void bookings.load(addDays(anchorDate, -1), addDays(anchorDate, DAYS_LOADED_AHEAD));
  }, [bookings, anchorDate]);
  useEffect(() => announcePendingChanges(restaurantId), [restaurantId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the table belonged to the room before
  useEffect(() => workspace.set({ selectedTableId: '' }), [workspace, roomId]);

  // Or the next tap on a table, to look at it, would still give it to that booking.
  useVisibleEffect(() => () => workspace.set(NO_TABLE_CHOICE), [workspace]);

  const loadError = useReservations(bookings).error;
  useErrorToast(loadError, FAILURE_TITLE);
  return workspace;
}

export function useSelectedBooking({ store, bookings }: Workspace) {
  const selected = useStore(store, (state) => state.selected);
  const { rows } = useReservations(bookings);
  return useMemo(() => followedBooking(selected, rows), [selected, rows]);
}
