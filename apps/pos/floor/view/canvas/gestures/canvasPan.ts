import { Gesture } from 'react-native-gesture-handler';
import { makeMutable, type SharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { type FloorCamera, followFingers, toWorld } from '@/lib/camera';
import { ORIGIN, type Point } from '@/lib/geometry';
import { cancelPress } from '@/platform/touches';
import { type DragPreview, idlePreview, samePreview } from '../../../model/canvas/dragPreview';
import { followDrag } from '../../../model/canvas/followDrag';
import { hit } from '../../../model/canvas/hitTesting';
import { type EditingDrag, startDrag } from '../../../model/canvas/startDrag';
import { shapePartAt } from '../../drawing/canvasGeometry';
import type { LiveCanvas } from '../useLiveScene';

const PAN_THRESHOLD = 4;

/** The pan under way: the world point it took hold of, and its edit unless it moves the camera. */
export type HeldPan = { origin: Point; drag: EditingDrag | null } | null;

interface PanOutcomes {
  storeCamera(camera: FloorCamera): void;
  finishGesture(preview: DragPreview, indexes: readonly number[]): void;
}

/** One finger: edits the selected element when it goes down on it, and otherwise moves the camera. */
export function canvasPan(
  { camera, scene, preview, activeIndices, pending }: LiveCanvas,
  held: SharedValue<HeldPan>,
  pinched: SharedValue<boolean>,
  { storeCamera, finishGesture }: PanOutcomes,
) {
  // By the time the pan is recognised, a quick finger is already far from where it went down.
  const touchDown = makeMutable(ORIGIN);

  return Gesture.Pan()
    .maxPointers(1)
    .minDistance(PAN_THRESHOLD)
    .onBegin(({ x, y }) => touchDown.set({ x, y }))
    .onStart(() => {
      scheduleOnRN(cancelPress);
      if (pending.get() || pinched.get()) return;
      const { zoom } = camera.get();
      const origin = toWorld(camera.get(), touchDown.get());
      const drag = startDrag(scene.get(), origin, hit(scene.get(), origin, zoom, shapePartAt).id, zoom);
      if (drag && 'indexes' in drag) activeIndices.set(drag.indexes);
      held.set({ origin, drag });
    })
    .onUpdate((finger) => {
      const pan = held.get();
      if (!pan) return;
      if (!pan.drag) return camera.set(followFingers(pan.origin, finger, camera.get().zoom));
      const next = followDrag(pan.drag, pan.origin, toWorld(camera.get(), finger));
      // Drags move in steps, and between two steps there is nothing to draw.
      if (next && !samePreview(next, preview.get())) preview.set(next);
    })
    .onEnd((_, completed) => {
      const pan = held.get();
      if (pan && !pan.drag) scheduleOnRN(storeCamera, camera.get());
      if (!pan?.drag || !completed) return;
      pending.set(true);
      scheduleOnRN(finishGesture, preview.get(), activeIndices.get());
    })
    .onFinalize(() => {
      held.set(null);
      if (pending.get()) return;
      preview.set(idlePreview);
      activeIndices.set(scene.get().pointIndices);
    });
}
