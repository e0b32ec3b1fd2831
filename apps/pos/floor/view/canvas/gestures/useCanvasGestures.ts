import { useMemo } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { type FloorCamera, toWorld } from '@/lib/camera';
import type { Point } from '@/lib/geometry';
import { cancelPress } from '@/platform/touches';
import { useStableCallback } from '@/ui/useStableCallback';
import type { CanvasEditor, CanvasTap } from '../../../data/canvas/canvasEditor';
import { POINT_REACH } from '../../../model/canvas/canvasScene';
import { hit, nearestWithin } from '../../../model/canvas/hitTesting';
import { shapePartAt } from '../../drawing/canvasGeometry';
import type { LiveCanvas } from '../useLiveScene';
import { canvasPan, type HeldPan } from './canvasPan';
import { canvasPinch } from './canvasPinch';

const DOUBLE_TAP_GAP_MS = 200;

interface CanvasGestureOptions {
  live: LiveCanvas;
  editor: CanvasEditor;
  /**
   * While off, the owner keeps new touches from the view, and one that is under way comes to nothing. The recognisers
   * stay on: in a browser, one that is switched off under a finger misses its lifting and never works again.
   */
  enabled: boolean;
  /** A double tap adds a table. Only then does a single tap have to wait for a second one. */
  placing: boolean;
  storeCamera(camera: FloorCamera): void;
  addTableAt(point: Point): void;
}

/** The recognisers read the room from the live scene, so an edit does not rebuild them. */
export function useCanvasGestures({
  live,
  editor,
  enabled,
  placing,
  storeCamera,
  addTableAt,
}: CanvasGestureOptions) {
  const heldPan = useSharedValue<HeldPan>(null);
  /** From a second finger's landing until the next touch, no finger pans or taps. */
  const pinched = useSharedValue(false);

  const tapCanvas = useStableCallback((tap: CanvasTap) => {
    // Or the browser's click that follows the tap would press whatever the tap has opened under the finger.
    cancelPress();
    if (enabled) editor.tapCanvas(tap);
  });
  const addTable = useStableCallback((point: Point) => {
    if (enabled) addTableAt(point);
  });

  return useMemo(() => {
    const { camera, scene, pending } = live;
    const { finishGesture } = editor;

    function readTap(viewPoint: Point) {
      'worklet';
      if (pending.get() || pinched.get()) return null;
      const { zoom } = camera.get();
      const point = toWorld(camera.get(), viewPoint);
      const target = nearestWithin(scene.get().pointTargets, point, POINT_REACH / zoom);
      return { point, zoom, target, hit: hit(scene.get(), point, zoom, shapePartAt) };
    }

    const doubleTap = Gesture.Tap()
      .numberOfTaps(2)
      .maxDelay(DOUBLE_TAP_GAP_MS)
      .onEnd((finger, recognised) => {
        const tap = recognised && readTap(finger);
        if (tap && !tap.hit.id) scheduleOnRN(addTable, tap.point);
      });
    const singleTap = Gesture.Tap().onEnd((finger, recognised) => {
      const tap = recognised && readTap(finger);
      if (tap) scheduleOnRN(tapCanvas, tap);
    });
    const pan = canvasPan(live, heldPan, pinched, { storeCamera, finishGesture });
    const pinch = canvasPinch(live, heldPan, pinched, storeCamera);
    // Left out rather than disabled: in a browser the single tap would wait for it for ever.
    const taps = placing ? [doubleTap, singleTap] : [singleTap];
    return Gesture.Simultaneous(pinch, Gesture.Exclusive(pan, ...taps));
  }, [live, editor, placing, storeCamera, tapCanvas, addTable, heldPan, pinched]);
}
