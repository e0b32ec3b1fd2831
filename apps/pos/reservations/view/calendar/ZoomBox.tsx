import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { type DimensionValue, StyleSheet, View, type ViewProps } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import type { Size } from '@/lib/geometry';
import type { LiveCamera } from './useCalendarCamera';

const LayerSize = createContext<Size>({ width: 1, height: 1 });

interface ZoomLayerProps extends Size, Partial<LiveCamera> {
  children: ReactNode;
}

/** Content of a given size at zoom 1, which follows those of the camera's values that it is handed. */
export function ZoomLayer({ width, height, x, y, zoom, verticalZoom, children }: ZoomLayerProps) {
  const size = useMemo(() => ({ width, height }), [width, height]);
  const stretched = useAnimatedStyle(() => ({
    width: width * (zoom?.get() ?? 1),
    height: height * (verticalZoom?.get() ?? 1),
  }));
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: x?.get() ?? 0 }, { translateY: y?.get() ?? 0 }],
  }));
  return (
    <Animated.View style={[styles.placed, stretched, moved]}>
      <LayerSize value={size}>{children}</LayerSize>
    </Animated.View>
  );
}

interface ZoomBoxProps extends ViewProps, Size {
  left?: number;
  top?: number;
  horizontalPadding?: number;
}

const share = (part: number, whole: number): DimensionValue => `${(100 * part) / whole}%`;

/**
 * Stretches with its `ZoomLayer` while its text keeps its size. It is placed in shares of the layer, so a pinch
 * animates one view however many boxes there are.
 */
export function ZoomBox({ left = 0, top = 0, width, height, horizontalPadding = 0, ...view }: ZoomBoxProps) {
  const layer = useContext(LayerSize);
  const frame = {
    left: share(left, layer.width),
    top: share(top, layer.height),
    width: share(width, layer.width),
    height: share(height, layer.height),
    paddingHorizontal: horizontalPadding > 0 ? share(horizontalPadding, layer.width) : undefined,
  };
  return <View {...view} style={[styles.placed, frame, view.style]} />;
}

const styles = StyleSheet.create({ placed: { position: 'absolute' } });
