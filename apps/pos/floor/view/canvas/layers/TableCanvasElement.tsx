/*
 * Draws the selected table from shared values: its halo and contour, chairs and top, and a label
 * or tool badge in the middle. The installed record and the drag preview are combined into three
 * separate results, namely size, place and turn. Size feeds the path builders, while place and
 * turn only change group transforms. The badge is a recorded picture that depends on props alone,
 * so a drag moves it without repainting it.
 */
import {
  BlurMask,
  Group,
  Path,
  Picture,
  RoundedRect,
  type SkCanvas,
  type SkFont,
} from '@shopify/react-native-skia';
import { memo, useCallback } from 'react';
import { type DerivedValue, useDerivedValue } from 'react-native-reanimated';
import { ORIGIN, toRadians } from '@/lib/geometry';
import type { CanvasTool } from '../../../model/canvas/canvasScene';
import { resizeTable } from '../../../model/canvas/dragPreview';
import type { FloorTable } from '../../../model/floorRecords';
import {
  chairPath,
  selectionContour,
  selectionHaloOutside,
  tableSilhouette,
  tableTop,
} from '../../drawing/canvasGeometry';
import { BORDER, drawTableLabel } from '../../drawing/floorDrawing';
import { type FloorPalette, withAccentChairs } from '../../drawing/floorPalette';
import { canvasToolIcon } from '../../drawing/glyphs';
import { borrow, fill, parsePath } from '../../drawing/painting';
import { useLivePath, usePicture } from '../../drawing/usePictures';
import type { LiveCanvas } from '../useLiveScene';

const TOOL_BADGE_RADIUS = 16;
/** In screen points. */
const HALO_BLUR = 8;

interface PartProps {
  table: DerivedValue<FloorTable>;
  palette: FloorPalette;
}

/** The contour round the table, and the glow inside it. */
function Selection({ table, palette, zoom }: PartProps & { zoom: number }) {
  // The silhouette is needed only while the contour is derived from it, so it is borrowed for that
  // call and the contour alone is kept.
  const contour = useLivePath(table, (sized) => {
    'worklet';
    return borrow(tableSilhouette(sized), (silhouette) => selectionContour(silhouette, zoom));
  });
  // Chained to the contour instead of the table, so the halo follows whatever contour is on show.
  const outside = useLivePath(contour, (path) => {
    'worklet';
    return selectionHaloOutside(path, zoom);
  });
  // The filled path lies outside the contour, and its blur spills inwards. The clip leaves just
  // that spill, which makes the inner glow. At zoom 2 the blur is 4 world units, or 8 on screen.
  return (
    <>
      <Group clip={contour}>
        <Path path={outside} color={palette.accent} opacity={palette.haloOpacity}>
          <BlurMask blur={HALO_BLUR / zoom} />
        </Path>
      </Group>
      <Path path={contour} color={palette.accent} style="stroke" strokeWidth={1} />
    </>
  );
}

function Furniture({ table, palette }: PartProps) {
  const chairs = useLivePath(table, chairPath);
  // A stroke is centred on its path, so the rim path is made with half the border width as its
  // offset. The top's rim below is built likewise.
  const chairRims = useLivePath(table, (sized) => {
    'worklet';
    return chairPath(sized, BORDER / 2);
  });
  const top = useDerivedValue(() => tableTop(table.get()));
  const topRim = useDerivedValue(() => tableTop(table.get(), BORDER / 2));
  return (
    <>
      <Path path={chairs} color={palette.seat} />
      <Path path={chairRims} color={palette.seatBorder} style="stroke" strokeWidth={BORDER} />
      <RoundedRect rect={top} color={palette.table} />
      <RoundedRect rect={topRim} color={palette.border} style="stroke" strokeWidth={BORDER} />
    </>
  );
}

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

/** The one selected table, following a drag on the UI thread. Only a change of size makes new paths. */
export const TableCanvasElement = memo(function TableCanvasElement(props: TableCanvasElementProps) {
  const { table, label, live, palette, font, tool, zoom } = props;
  const { scene, preview } = live;

  // The committed table arrives as a prop before the preview is cleared, but in the scene together with that.
  const installed = useDerivedValue(() => scene.get().tables.find(({ id }) => id === table.id) ?? table);
  // A preview size replaces the installed one and is not added to it, and 0 means that no resize
  // is under way. Width and height are plain numbers, so during a move or turn they stay equal and
  // the sized table, with all its paths, is left alone.
  const width = useDerivedValue(() => preview.get().width || installed.get().width);
  const height = useDerivedValue(() => preview.get().height || installed.get().height);
  const sized = useDerivedValue(() => resizeTable(installed.get(), width.get(), height.get()));
  // With an installed x of 100 and a dx of 40 the table shows at 140. Were the prop used, which
  // may already hold 140, the same offset would put it at 180 until the preview is cleared.
  const place = useDerivedValue(() => [
    { translateX: installed.get().x + preview.get().dx },
    { translateY: installed.get().y + preview.get().dy },
  ]);
  // Both angles are in degrees and are added before the conversion: 30 stored and 15 from the drag
  // turn the table by 45.
  const turn = useDerivedValue(() => [
    { rotate: toRadians(installed.get().rotation + preview.get().rotation) },
  ]);

  // Outside the editor, and with the locked tool, the table shows its label. Any other tool
  // replaces the label with its icon on an accent disc. Both are drawn about the origin, because
  // the surrounding group already sits at the table's position.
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

  // Place is the outer group and turn the inner one, so the table turns about its own position and
  // not about the world's origin. The badge is outside the turn and stays upright. Any tool, even
  // the locked one, gives the top an accent border.
  return (
    <Group transform={place}>
      <Group transform={turn}>
        <Selection table={sized} palette={palette} zoom={zoom} />
        <Furniture
          table={sized}
          palette={{ ...withAccentChairs(palette), border: tool ? palette.accent : palette.border }}
        />
      </Group>
      <Picture picture={badge} />
    </Group>
  );
});
