import { Group, Picture, type SkCanvas, type SkFont } from '@shopify/react-native-skia';
import { memo, useCallback, useMemo } from 'react';
import { useDerivedValue } from 'react-native-reanimated';
import type { CanvasTool } from '../../../model/canvas/canvasScene';
import { resizeTable } from '../../../model/canvas/dragPreview';
import type { FloorTable } from '../../../model/floorRecords';
import { ORIGIN, toRadians } from '../../../model/world';
import { drawFurniture, drawSelection, drawTableLabel } from '../../drawing/floorDrawing';
import { type FloorPalette, withAccentChairs } from '../../drawing/floorPalette';
import { canvasToolIcon } from '../../drawing/glyphs';
import { borrow, fill, parsePath, record } from '../../drawing/painting';
import { usePicture, usePictureSuccession } from '../../drawing/usePictures';
import type { LiveCanvas } from '../useLiveScene';

const TOOL_BADGE_RADIUS = 16;

interface TableCanvasElementProps {
  table: FloorTable;
  label: string;
  live: LiveCanvas;
  palette: FloorPalette;
  font: SkFont;
  /** Undefined outside the editor. */
  tool: CanvasTool | undefined;
  zoom: number;
}

/** The one selected table, following a drag on the UI thread. Only a change of size records it again. */
export const TableCanvasElement = memo(function TableCanvasElement(props: TableCanvasElementProps) {
  const { table, label, live, palette, font, tool, zoom } = props;
  const { scene, preview } = live;
  const editing = tool !== undefined;
  const look = useMemo(
    () => ({ ...withAccentChairs(palette), border: editing ? palette.accent : palette.border }),
    [palette, editing],
  );

  // The committed table arrives as a prop before the preview is cleared, but in the scene together with that.
  const installed = useDerivedValue(() => scene.get().tables.find(({ id }) => id === table.id) ?? table);
  const width = useDerivedValue(() => preview.get().width || installed.get().width);
  const height = useDerivedValue(() => preview.get().height || installed.get().height);
  const succeed = usePictureSuccession();
  const furniture = useDerivedValue(() => {
    const sized = resizeTable(installed.get(), width.get(), height.get());
    const picture = record((canvas) => {
      drawSelection(canvas, sized, look, zoom);
      drawFurniture(canvas, sized, look);
    });
    return succeed(picture);
  });
  const place = useDerivedValue(() => [
    { translateX: installed.get().x + preview.get().dx },
    { translateY: installed.get().y + preview.get().dy },
  ]);
  const turn = useDerivedValue(() => [
    { rotate: toRadians(installed.get().rotation + preview.get().rotation) },
  ]);

  const drawBadge = useCallback(
    (canvas: SkCanvas) => {
      if (!tool || tool === 'locked') return drawTableLabel(canvas, table, label, ORIGIN, font, palette);
      fill(palette.accent, (paint) => canvas.drawCircle(0, 0, TOOL_BADGE_RADIUS, paint));
      borrow(parsePath(canvasToolIcon[tool]), (icon) =>
        fill('white', (paint) => canvas.drawPath(icon, paint)),
      );
    },
    [tool, table, label, font, palette],
  );
  const badge = usePicture(drawBadge);

  return (
    <Group transform={place}>
      <Group transform={turn}>
        <Picture picture={furniture} />
      </Group>
      <Picture picture={badge} />
    </Group>
  );
});
