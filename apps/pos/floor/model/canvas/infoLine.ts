import { seatCount } from '../floorRecords';
import type { CanvasScene } from './canvasScene';

/** The line at the foot of the canvas: what is selected, or else how many tables there are. */
export function infoLine(scene: CanvasScene, editing: boolean, tableDetails?: string): string {
  const { selectedTable: table, selectedShape: shape, pointIndices, tool } = scene;
  const parts = table
    ? [table.name, `${seatCount(table)} seats`, tableDetails, editing && tool]
    : [
        shape?.name ?? `${scene.tables.length} tables`,
        pointIndices.length > 0 && `${pointIndices.length} points`,
      ];
  return parts.filter(Boolean).join(' · ');
}
