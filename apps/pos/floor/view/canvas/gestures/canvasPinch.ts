import { Gesture } from 'react-native-gesture-handler';
import { makeMutable, type SharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { type FloorCamera, followFingers, toWorld } from '@/lib/camera';
import type { Point } from '@/lib/geometry';
import { twoFingers } from '@/ui/twoFingers';
import { idlePreview } from '../../../model/canvas/dragPreview';
import type { LiveCanvas } from '../useLiveScene';
import type { HeldPan } from './canvasPan';

/** The world point between the fingers when they went down, and the zoom for each point of their spread. */
type Grip = { worldPoint: Point; zoomPerSpread: number } | null;

/** Two fingers zoom and pan at once. */
export function canvasPinch(
  { camera, preview, pending }: LiveCanvas,
  heldPan: SharedValue<HeldPan>,
  pinched: SharedValue<boolean>,
  storeCamera: (camera: FloorCamera) => void,
) {
  const grip = makeMutable<Grip>(null);

  return Gesture.Pinch()
    .onTouchesDown((event) => {
      const fingers = twoFingers(event);
      pinched.set(fingers !== null);
      if (!fingers || pending.get()) return;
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
      if (pinched.get()) scheduleOnRN(storeCamera, camera.get());
    });
}
