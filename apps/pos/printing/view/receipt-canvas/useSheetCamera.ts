/*
 * Pans, zooms and places a sheet through a camera held in a shared value. One finger pans and two
 * pinch, both writing the camera directly, and the animated style turns it into a transform. React
 * state holds only the zoom for the label, which is updated when a pinch finishes or when move is
 * called.
 */
import { useMemo, useState } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { makeMutable, type SharedValue, useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { type FloorCamera as Camera, cameraShowing, toWorld } from '@/lib/camera';
import type { Point } from '@/lib/geometry';
import { twoFingers } from '@/ui/twoFingers';

function panAndPinch(camera: SharedValue<Camera>, onZoomed: (zoom: number) => void) {
  // A pinch takes the pan's start away, and so stops that pan until its finger lifts.
  const panStart = makeMutable<Camera | null>(null);
  // The sheet point under the middle of the fingers, and the zoom for each unit of spread.
  // Grabbing at zoom 1 with the fingers 100 apart gives 0.01, so spreading them to 150 asks for
  // zoom 1.5.
  const grip = makeMutable<{ sheetPoint: Point; zoomPerSpread: number } | null>(null);

  const pan = Gesture.Pan()
    .maxPointers(1)
    .onStart(() => panStart.set(grip.get() ? null : camera.get()))
    .onUpdate(({ translationX, translationY }) => {
      const start = panStart.get();
      if (start) camera.set({ x: start.x + translationX, y: start.y + translationY, zoom: start.zoom });
    });

  const pinch = Gesture.Pinch()
    .onTouchesDown((event) => {
      const fingers = twoFingers(event);
      if (!fingers) return;
      // Pan updates also write back the zoom they started with, so one still running would undo
      // the pinch.
      panStart.set(null);
      grip.set({
        sheetPoint: toWorld(camera.get(), fingers.middle),
        zoomPerSpread: camera.get().zoom / fingers.spread,
      });
    })
    .onTouchesMove((event) => {
      const fingers = twoFingers(event);
      const held = grip.get();
      if (!fingers || !held) return;
      camera.set(cameraShowing(held.sheetPoint, fingers.middle, held.zoomPerSpread * fingers.spread));
    })
    .onTouchesUp(() => grip.set(null))
    .onFinalize(() => {
      // Covers a pinch that is cancelled as well, since a grip left behind would deny the next pan
      // its start.
      grip.set(null);
      scheduleOnRN(onZoomed, camera.get().zoom);
    });

  return Gesture.Simultaneous(pan, pinch);
}

/** Fingers move the camera on the UI thread, and nothing is redrawn until a pinch has ended. */
export function useSheetCamera() {
  const camera = useSharedValue<Camera>({ x: 40, y: 40, zoom: 1 });
  const [zoomLabel, setZoomLabel] = useState(1);
  const gesture = useMemo(() => panAndPinch(camera, setZoomLabel), [camera]);
  // Translating before scaling keeps x and y in screen units: an x of 40 still moves the sheet by
  // 40 at zoom 2.
  const placement = useAnimatedStyle(() => {
    const { x, y, zoom } = camera.get();
    return { transform: [{ translateX: x }, { translateY: y }, { scale: zoom }] };
  });

  function move(to: (from: Camera) => Camera) {
    const next = to(camera.get());
    camera.set(next);
    setZoomLabel(next.zoom);
  }

  return { gesture, placement, zoomLabel, move };
}
