import { useEffect, useMemo, useRef } from 'react';
import { type SharedValue, useSharedValue } from 'react-native-reanimated';
import { scheduleOnUI } from 'react-native-worklets';
import type { FloorCamera } from '@/lib/camera';
import { type CanvasScene, sceneOf } from '../../model/canvas/canvasScene';
import { type DragPreview, idlePreview } from '../../model/canvas/dragPreview';
import type { FloorCanvasProps } from './floorCanvasProps';
import type { CanvasEditing } from './useCanvasEditor';

/** All that the two threads share. */
export interface LiveCanvas {
  camera: SharedValue<FloorCamera>;
  scene: SharedValue<CanvasScene>;
  preview: SharedValue<DragPreview>;
  /** The selected points or, while a point outside them is dragged, that one. */
  activeIndices: SharedValue<readonly number[]>;
  /** A drag has ended and its result is still on the main thread. Until it is back, gestures do nothing. */
  pending: SharedValue<boolean>;
}

export function useCanvasScene(
  props: FloorCanvasProps,
  editingState: CanvasEditing,
  zoom: number,
): CanvasScene {
  const { room, selectedId, editing, tool } = props;
  const { pointIndices } = editingState;
  const drawing = editingState.drawing !== null;
  return useMemo(
    () => sceneOf({ room, selectedId, editing, tool }, { drawing, pointIndices, zoom }),
    [room, selectedId, editing, tool, drawing, pointIndices, zoom],
  );
}

/**
 * Hands each scene to the UI thread. A drag's result and the end of its preview arrive in one step,
 * so the element neither jumps back nor is offset twice.
 */
export function useLiveScene(
  current: CanvasScene,
  camera: LiveCanvas['camera'],
  finishedDrags: number,
): LiveCanvas {
  const scene = useSharedValue(current);
  const preview = useSharedValue(idlePreview);
  const activeIndices = useSharedValue(current.pointIndices);
  const pending = useSharedValue(false);
  const installedDrags = useRef(finishedDrags);

  useEffect(() => {
    const endsDrag = installedDrags.current !== finishedDrags;
    installedDrags.current = finishedDrags;
    scheduleOnUI(() => {
      scene.set(current);
      preview.set(idlePreview);
      activeIndices.set(current.pointIndices);
      if (endsDrag) pending.set(false);
    });
  }, [current, finishedDrags, scene, preview, activeIndices, pending]);

  return useMemo(
    () => ({ camera, scene, preview, activeIndices, pending }),
    [camera, scene, preview, activeIndices, pending],
  );
}
