import { useEffect, useState } from 'react';
import { useSharedValue } from 'react-native-reanimated';
import type { FloorCamera } from '@/lib/camera';
import { useStableCallback } from '@/ui/useStableCallback';
import { readCamera } from '../../model/roomCamera';
import type { FloorCanvasProps } from './floorCanvasProps';

/**
 * The live camera is the UI thread's. What must keep its size on screen is built from the stored zoom,
 * which follows only when a gesture has ended, so a pinch neither renders nor builds a path.
 */
export function useCanvasCamera({ room, editing, initialCamera, onCamera }: FloorCanvasProps) {
  const start = initialCamera ?? readCamera(room);
  const camera = useSharedValue(start);
  const [zoom, setZoom] = useState(start.zoom);

  const storeCamera = useStableCallback((stored: FloorCamera) => {
    setZoom(stored.zoom);
    onCamera(room.id, stored);
  });

  // The host places new tables by the view it last heard of, which may have been another canvas's.
  useEffect(() => {
    if (editing) storeCamera(camera.get());
  }, [editing, camera, storeCamera]);

  function moveCamera(to: FloorCamera) {
    camera.set(to);
    storeCamera(to);
  }

  return { camera, zoom, storeCamera, moveCamera };
}
