import { Picture } from '@shopify/react-native-skia';
import { memo, useEffect, useMemo } from 'react';
import { type SharedValue, useDerivedValue } from 'react-native-reanimated';
import { release } from '@/platform/skia/release';
import { frameAt, type TableFrame } from '../../model/tables/tableFrames';
import { record } from '../drawing/painting';
import { drawTableStatus, type TableStatusLook } from './drawTableStatus';

/** The minute that the reservations timeline points at, moved on the UI thread. */
export type MinuteCursor = Pick<SharedValue<{ minute: number }>, 'get'>;

interface TableOverlayProps extends TableStatusLook {
  frames: TableFrame[];
  cursor: MinuteCursor;
}

const NOTHING = record(() => {});

/** A table's status at the cursor. Every frame is recorded beforehand, so scrubbing only swaps pictures. */
export const TableOverlay = memo(function TableOverlay(props: TableOverlayProps) {
  const { frames, cursor } = props;
  const pictures = useMemo(
    () =>
      props.frames.map((frame) =>
        frame.status ? record((canvas) => drawTableStatus(canvas, frame, props)) : null,
      ),
    [props],
  );
  useEffect(() => () => pictures.filter((picture) => picture !== null).forEach(release), [pictures]);
  const shown = useDerivedValue(() => pictures[frameAt(frames, cursor.get().minute)] ?? NOTHING);
  return <Picture picture={shown} />;
});
