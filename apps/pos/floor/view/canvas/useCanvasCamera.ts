import { useState } from 'react';
import { useSharedValue } from 'react-native-reanimated';
import { useStableCallback } from '@/ui/useStableCallback';
import { type FloorCamera, readCamera } from '../../model/camera';
import type { FloorCanvasProps } from './floorCanvasProps';

/**
 * The live camera is the UI thread's. What must keep its size on screen is built from the stored zoom,
 * which follows only when a gesture has ended, so a pinch neither renders nor builds a path.
 */
export function useCanvasCamera({ room, initialCamera, onCamera }: FloorCanvasProps) {
  const start = initialCamera ?? readCamera(room);
  const camera = useSharedValue(start);
  const [zoom, setZoom] = useState(start.zoom);

  const storeCamera = useStableCallback((stored: FloorCamera) => {
    setZoom(stored.zoom);
    onCamera(room.id, stored);
  });

  function moveCamera(to: FloorCamera) {
    camera.set(to);
    storeCamera(to);
  }

  return { camera, zoom, storeCamera, moveCamera };
}
