/*
 * Wraps children in a box and lays a gradient rim over them, choosing between two ways to draw it.
 * With a height and an animated width the rim follows the shared value; otherwise it gets a fixed
 * width, either given or measured from the layout. Until a measured box has an area, the children
 * show without a rim.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { useMeasuredSize } from '../useMeasuredSize';
import { GradientRim, type RimShape, StretchingGradientRim } from './GradientRim';

export interface GradientBorderProps extends Partial<RimShape> {
  children?: ReactNode;
  colors: readonly string[];
  /** One stop position per colour; evenly spread where missing. */
  locations?: readonly number[];
  /** With `height`, saves the border from measuring itself. */
  width?: number;
  /** Needs `height`. */
  animatedWidth?: SharedValue<number>;
  style?: StyleProp<ViewStyle>;
}

/** Fills its parent and draws a gradient-stroked rounded rectangle over its children. */
export function GradientBorder({
  children,
  colors,
  locations,
  width,
  height,
  animatedWidth,
  angle = -5.83,
  borderWidth = 1,
  borderRadius = 10,
  fitGradientToEllipse = false,
  style,
}: GradientBorderProps) {
  const [measured, onLayout] = useMeasuredSize();
  // Height is needed in both cases. An `animatedWidth` without it is passed over, and the box
  // measures itself and draws the fixed rim.
  const isSized = height !== undefined && (width !== undefined || animatedWidth !== undefined);
  // The 0 stands in when only `animatedWidth` is given. It does no harm, since the stretching rim
  // takes its width from the shared value and skips the area test.
  const size = isSized ? { width: width ?? 0, height } : measured;
  const shape = { height: size.height, angle, borderWidth, borderRadius, fitGradientToEllipse };
  const rim = { shape, colors, locations };
  const stretches = isSized && animatedWidth !== undefined;
  const hasArea = size.width > 0 && size.height > 0;

  return (
    <View onLayout={isSized ? undefined : onLayout} style={[styles.box, { borderRadius }, style]}>
      {children}
      {stretches && <StretchingGradientRim {...rim} width={animatedWidth} />}
      {!stretches && hasArea && borderWidth > 0 && <GradientRim {...rim} width={size.width} />}
    </View>
  );
}

/**
 * The same flex values as a filling child, which the caller's `style` can override because it
 * comes later.
 */
const styles = StyleSheet.create({
  box: { flexGrow: 1, flexShrink: 1 },
});
