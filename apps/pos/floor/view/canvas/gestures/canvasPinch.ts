import { Gesture, type GestureTouchEvent } from 'react-native-gesture-handler';
import { makeMutable, type SharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { type FloorCamera, followFingers, toWorld } from '../../../model/camera';
import { idlePreview } from '../../../model/canvas/dragPreview';
import { along, distance, minus, type Point } from '../../../model/world';
import type { LiveCanvas } from '../useLiveScene';
import type { HeldPan } from './canvasPan';

/** The world point between the fingers when they went down, and the zoom for each point of their spread. */
type Grip = { worldPoint: Point; zoomPerSpread: number } | null;

function twoFingers({ allTouches: [first, second] }: GestureTouchEvent) {
  'worklet';
  if (!first || !second) return null;
  return { middle: along(first, minus(second, first), 0.5), spread: Math.max(1, distance(first, second)) };
}

/**
 * Two fingers zoom and pan at once. The camera follows the touches themselves: the recogniser's own focal point
 * is relative to the view on Android but to the page in a browser.
 */
export function canvasPinch(
  { camera, preview, pending }: LiveCanvas,
  heldPan: SharedValue<HeldPan>,
  pinching: SharedValue<boolean>,
  storeCamera: (camera: FloorCamera) => void,
) {
  const grip = makeMutable<Grip>(null);

  return Gesture.Pinch()
    .onTouchesDown((event) => {
      const fingers = twoFingers(event);
      if (!fingers || pending.get() || pinching.get()) return;
      pinching.set(true);
      // A pan under way is abandoned, with the edit that it was previewing.
      heldPan.set(null);
      preview.set(idlePreview);
      grip.set({
        worldPoint: toWorld(camera.get(), fingers.middle),
        zoomPerSpread: camera.get().zoom / fingers.spread,
      });
    })
    .onTouchesMove((event) => {
      const fingers = twoFingers(event);
      const held = grip.get();
      if (fingers && held)
        camera.set(followFingers(held.worldPoint, fingers.middle, held.zoomPerSpread * fingers.spread));
    })
    .onTouchesUp(() => grip.set(null))
    .onFinalize(() => {
      grip.set(null);
      if (pinching.get()) scheduleOnRN(storeCamera, camera.get());
      pinching.set(false);
    });
}
