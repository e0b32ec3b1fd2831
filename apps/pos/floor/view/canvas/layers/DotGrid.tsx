/*
 * Fills the canvas with a shader that receives the camera as uniforms, so a pan or zoom moves the
 * grid without a React render.
 */
import { Fill, Shader, Skia } from '@shopify/react-native-skia';
import { memo, useMemo } from 'react';
import { type SharedValue, useDerivedValue } from 'react-native-reanimated';
import type { FloorCamera } from '@/lib/camera';
import { gridShader } from '../../drawing/gridShader';

interface DotGridProps {
  camera: SharedValue<FloorCamera>;
  color: string;
  /** In world units. */
  spacing: number;
}

export const DotGrid = memo(function DotGrid({ camera, color, spacing }: DotGridProps) {
  const ink = useMemo(() => Array.from(Skia.Color(color)), [color]);
  const uniforms = useDerivedValue(() => {
    const { x, y, zoom } = camera.get();
    return { offset: [x, y], zoom, ink, gridSpacing: spacing };
  });
  // Must stay below the hooks, which have to run in the same order on every render.
  if (!gridShader) return null;
  return (
    <Fill>
      <Shader source={gridShader} uniforms={uniforms} />
    </Fill>
  );
});
