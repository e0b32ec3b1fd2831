/*
 * Stacks the layers of the floor and decides which elements are drawn still and which follow a
 * drag. The selected shape and a single selected table go to live elements that read the shared
 * values, and the rest is recorded into pictures. The camera moves everything but the grid through
 * one group transform, while the grid gets the camera itself. The zoom passed to the layers comes
 * from the scene, so it changes only with a render, whereas the transform follows the camera at
 * once.
 */
import { Group } from '@shopify/react-native-skia';
import { useMemo } from 'react';
import { useDerivedValue } from 'react-native-reanimated';
import type { CanvasScene } from '../../../model/canvas/canvasScene';
import { type FloorPoint, shapesOf } from '../../../model/floorRecords';
import { DRAWING_GRID } from '../../../model/shapes/shapeMoves';
import { tableLabel } from '../../../model/tables/tableLabels';
import { type FloorPalette, withAccentChairs } from '../../drawing/floorPalette';
import { useTableLabelFont } from '../../drawing/useCanvasFont';
import type { FloorCanvasProps } from '../floorCanvasProps';
import type { LiveCanvas } from '../useLiveScene';
import { Connectors } from './Connectors';
import { DotGrid } from './DotGrid';
import { DrawingMarks } from './DrawingMarks';
import { ShapeCanvasElement } from './ShapeCanvasElement';
import { StillShapes, StillTables } from './StillElements';
import { TableCanvasElement } from './TableCanvasElement';

const FINE_GRID = 9;

/** The same list for as long as its content is the same: a host's fresh copy must not redraw the room. */
function useSameContent<Entry>(list: readonly Entry[] | undefined): readonly Entry[] {
  // The text acts as the cache key, so a missing list and an empty one give the same result.
  // Entries have to survive a round trip through JSON, which plain id strings and lists of them
  // do.
  const text = JSON.stringify(list ?? []);
  return useMemo(() => JSON.parse(text), [text]);
}

interface FloorLayersProps {
  canvas: FloorCanvasProps;
  scene: CanvasScene;
  live: LiveCanvas;
  drawing: FloorPoint[] | null;
  palette: FloorPalette;
}

/** Everything on the canvas, from the bottom up. */
export function FloorLayers({ canvas, scene, live, drawing, palette }: FloorLayersProps) {
  const { room, selectedId, editing } = canvas;
  const { tables, selectedShape, zoom } = scene;
  const { camera } = live;
  const shapes = shapesOf(room);
  const font = useTableLabelFont();
  // An id that belongs to no table does no harm here: it matches nothing and the group stays
  // empty.
  const groupIds = useSameContent(canvas.selectedTableIds ?? [selectedId]);
  // The overlay is not shown while editing, so the labels it would draw must come back to the
  // tables, or those tables would have none.
  const unlabelledIds = useSameContent(editing ? [] : canvas.serviceLabelTableIds);
  const joinedGroups = useSameContent(editing ? [] : canvas.joinedTableGroups);
  // Memoised, like the list of the others, so that a render for some other reason hands the still
  // layers the same arrays and their memo holds.
  const group = useMemo(() => tables.filter(({ id }) => groupIds.includes(id)), [tables, groupIds]);
  const others = useMemo(() => tables.filter(({ id }) => !groupIds.includes(id)), [tables, groupIds]);
  const groupPalette = useMemo(() => withAccentChairs(palette), [palette]);
  // Exactly one selected table gets the live element. Two or more are drawn still with accent
  // chairs, so they do not follow a drag preview.
  const single = group.length === 1 ? group[0] : undefined;

  // A point is scaled first and then shifted: with x 100 and zoom 2, world x 30 lands at 2 * 30 +
  // 100 = 160 in the view.
  const worldToView = useDerivedValue(() => [
    { translateX: camera.get().x },
    { translateY: camera.get().y },
    { scale: camera.get().zoom },
  ]);

  // Later children cover earlier ones. Tables wait for the label font, while the grid and shapes
  // show without it. The keys remount a live element when another table or shape is selected, so
  // no derived value carries over from the last one.
  return (
    <>
      <DotGrid
        camera={camera}
        color={palette.gridInk}
        spacing={drawing || selectedShape ? DRAWING_GRID : FINE_GRID}
      />
      <Group transform={worldToView}>
        <StillShapes shapes={shapes} exceptId={selectedShape?.id} palette={palette} />
        {selectedShape && (
          <ShapeCanvasElement
            key={selectedShape.id}
            shape={selectedShape}
            live={live}
            palette={palette}
            editPoints={canvas.editShapePoints}
            zoom={zoom}
          />
        )}
        {joinedGroups.length > 0 && (
          <Connectors
            groups={joinedGroups}
            tables={tables}
            shapes={shapes}
            selectedIds={groupIds}
            color={palette.connector}
            zoom={zoom}
          />
        )}
        {font && <StillTables tables={others} unlabelledIds={unlabelledIds} palette={palette} font={font} />}
        {font && group.length > 1 && (
          <StillTables tables={group} unlabelledIds={unlabelledIds} palette={groupPalette} font={font} />
        )}
        {font && single && (
          <TableCanvasElement
            key={single.id}
            table={single}
            label={unlabelledIds.includes(single.id) ? '' : tableLabel(single)}
            live={live}
            palette={palette}
            font={font}
            tool={editing ? scene.tool : undefined}
            zoom={zoom}
          />
        )}
        {editing ? <DrawingMarks scene={scene} drawing={drawing} palette={palette} /> : canvas.serviceOverlay}
      </Group>
    </>
  );
}
