import type { ReactNode } from 'react';
import type { FloorCamera } from '@/lib/camera';
import type { Point } from '@/lib/geometry';
import type { EditorHost } from '../../data/canvas/editorCore';
import type { DrawingCommand, DrawingState } from '../../model/canvas/drawingCommand';

/** What a host adds to the floor outside the editor. Keep the lists and the overlay stable between renders. */
export interface FloorServiceProps {
  /** Added to the info line of the selected table. */
  selectedTableDetails?: string;
  /** When given, these tables show as selected instead of the selected table alone. */
  selectedTableIds?: readonly string[];
  /** Each group is outlined and linked by connectors. */
  joinedTableGroups?: readonly (readonly string[])[];
  /** Drawn over the tables, in world units. */
  serviceOverlay?: ReactNode;
  /** Tables whose label the overlay draws itself. */
  serviceLabelTableIds?: readonly string[];
}

export interface FloorCanvasProps extends EditorHost, FloorServiceProps {
  /** Read once; the room's own default view unless given. */
  initialCamera?: FloorCamera;
  /** Called when a pan or pinch has ended, and after each zoom button. */
  onCamera(roomId: string, camera: FloorCamera): void;
  showZoomControls?: boolean;
  /** The selected shape's points can be tapped and dragged. */
  editShapePoints?: boolean;
  /** A double tap on empty floor in placement mode. */
  onAddTable?(roomId: string, point: Point): void;
  drawingCommand?: DrawingCommand | null;
  onDrawingChange?(drawing: DrawingState): void;
  onDrawingPrompt?(text: string): void;
  onPointSelectionChange?(count: number): void;
}
