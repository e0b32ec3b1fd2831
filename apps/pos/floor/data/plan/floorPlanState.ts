import type { CanvasTool } from '../../model/canvas/canvasScene';
import { type DrawingCommand, type DrawingState, NOT_DRAWING } from '../../model/canvas/drawingCommand';
import type { FloorDocument } from '../../model/document/floorDocument';
import type { FloorRoom, RoomSummary } from '../../model/floorRecords';

export interface FloorPlanState {
  rooms: RoomSummary[];
  roomsLoaded: boolean;
  /** The room shown in service and in reservations alike. */
  roomId: string;
  loading: boolean;
  document: FloorDocument | null;
  /** The backend's room, held aside while the document has unsaved changes. */
  remoteRoom: FloorRoom | null;
  /** The room was changed or removed elsewhere, so there is something to save even without an edit. */
  conflict: boolean;
  /** A save, discard, reload or creation runs; they exclude each other and every edit. */
  busy: boolean;
  roomError: string;
  /** The tapped table in service; the selected table or shape in the editor. */
  selectedId: string;

  editing: boolean;
  tool: CanvasTool;
  drawing: DrawingState;
  drawingCommand: DrawingCommand | null;
  selectedPointCount: number;
  discardAsked: boolean;
  discardError: string;
}

export const initialFloorPlan: FloorPlanState = {
  rooms: [],
  roomsLoaded: false,
  roomId: '',
  loading: true,
  document: null,
  remoteRoom: null,
  conflict: false,
  busy: false,
  roomError: '',
  selectedId: '',
  editing: false,
  tool: 'move',
  drawing: NOT_DRAWING,
  drawingCommand: null,
  selectedPointCount: 0,
  discardAsked: false,
  discardError: '',
};

/** The newest layout known to be saved. */
export function savedRoom({ document, remoteRoom }: FloorPlanState): FloorRoom | null {
  if (!document) return null;
  return remoteRoom?.id === document.room.id ? remoteRoom : document.saved;
}

/** The room that every view draws: an unsaved draft is never shown outside the editor. */
export function displayedRoom(state: FloorPlanState): FloorRoom | null {
  return state.editing ? (state.document?.room ?? null) : savedRoom(state);
}
