export type DrawingAction =
  'start' | 'cancel' | 'done' | 'save' | 'undo' | 'redo' | 'finish-points' | 'delete-point' | 'duplicate';

/** From the toolbar to the canvas, which acts once on each. Two equal actions differ in their sequence. */
export interface DrawingCommand {
  roomId: string;
  action: DrawingAction;
  sequence: number;
}

/** The progress of the shape being drawn: points placed, and points that can be put back. */
export interface DrawingState {
  active: boolean;
  count: number;
  redoCount: number;
}

export const NOT_DRAWING: DrawingState = { active: false, count: 0, redoCount: 0 };
