/*
 * Places a rendered receipt on a canvas that can be dragged and zoomed, with controls above it.
 * The camera from `useSheetCamera` drives the sheet's position, and gestures, toolbar and first
 * layout all act on that one camera. The canvas size comes from layout events and the sheet's
 * height from the sheet itself; fitting needs both.
 */
import { type ReactNode, useRef, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';
import { cameraShowing, zoomBy } from '@/lib/camera';
import { layout } from '@/ui/layout';
import { CanvasToolbar, type HistoryButtons } from './CanvasToolbar';
import { Sheet } from './Sheet';
import { useSheetCamera } from './useSheetCamera';

const FIRST_FIT = { shareOfWidth: 0.55, top: 80 };
const FIT_MARGIN = { x: 48, y: 40 };

interface ReceiptCanvasProps extends HistoryButtons {
  html: string;
  /** In points, one for each of the printer's dots. */
  paperWidth: number;
  /** Laid over the top left corner. */
  controls: ReactNode;
}

/** A receipt that one finger moves and two zoom. */
export function ReceiptCanvas({ html, paperWidth, controls, ...history }: ReceiptCanvasProps) {
  const { gesture, placement, zoomLabel, move } = useSheetCamera();
  // A provisional height until the sheet reports its own through `onHeight`.
  const [sheetHeight, setSheetHeight] = useState(1000);
  // A ref, because a new size is only read by later actions and need not cause a render.
  const canvas = useRef({ width: 0, height: 0 });

  // Only the first layout with a real width places the receipt; later ones just record the size,
  // so the view that staff chose survives a resize. At a width of 800 and paper of 576, the zoom
  // is 440 / 576, about 0.76, with the top edge 80 below the canvas top.
  function measure({ nativeEvent }: LayoutChangeEvent) {
    const isFirst = canvas.current.width === 0;
    canvas.current = nativeEvent.layout;
    const { width } = canvas.current;
    if (!isFirst || width === 0) return;
    const zoom = Math.min(1, (width * FIRST_FIT.shareOfWidth) / paperWidth);
    move(() => cameraShowing({ x: paperWidth / 2, y: 0 }, { x: width / 2, y: FIRST_FIT.top }, zoom));
  }

  // Centres the whole receipt at the tightest of three limits, never above full size. For a canvas
  // of 800 by 600 and a sheet of 576 by 1000, width allows 1.22 and height 0.52, so 0.52 is used.
  function fit() {
    const { width, height } = canvas.current;
    const zoom = Math.min(
      1,
      (width - 2 * FIT_MARGIN.x) / paperWidth,
      (height - 2 * FIT_MARGIN.y) / sheetHeight,
    );
    move(() =>
      cameraShowing({ x: paperWidth / 2, y: sheetHeight / 2 }, { x: width / 2, y: height / 2 }, zoom),
    );
  }

  return (
    <View style={styles.canvas} onLayout={measure}>
      <GestureDetector gesture={gesture}>
        <View collapsable={false} style={layout.fill}>
          <Animated.View style={[styles.sheet, placement]}>
            <Sheet html={html} width={paperWidth} height={sheetHeight} onHeight={setSheetHeight} />
          </Animated.View>
        </View>
      </GestureDetector>

      <View style={[styles.wrapping, styles.overlay]}>
        <View style={styles.wrapping}>{controls}</View>
        <CanvasToolbar
          {...history}
          zoom={zoomLabel}
          onZoom={(step) => move((from) => zoomBy(from, step, canvas.current))}
          onFit={fit}
        />
      </View>
    </View>
  );
}

/**
 * The sheet ignores touches so that they reach the view with the gesture, and `box-none` lets
 * drags between the controls through to it.
 */
const styles = StyleSheet.create({
  canvas: { flex: 1, overflow: 'hidden' },
  sheet: { position: 'absolute', transformOrigin: 'left top', pointerEvents: 'none' },
  wrapping: { flexDirection: 'row', flexWrap: 'wrap', flexShrink: 1, gap: 8, pointerEvents: 'box-none' },
  overlay: { position: 'absolute', top: 12, left: 12, right: 12, justifyContent: 'space-between' },
});
