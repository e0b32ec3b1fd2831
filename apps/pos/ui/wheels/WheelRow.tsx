/*
 * Stacks a rounded band and a row of wheels in one box, with the band first so that the wheels are
 * painted over it.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';

interface WheelRowProps {
  height?: number;
  bandHeight?: number;
  children: ReactNode;
}

/** Wheel pickers side by side, over the band that marks their centre row. */
export function WheelRow({ height = 228, bandHeight = 30, children }: WheelRowProps) {
  // With the defaults the band runs from (228 - 30) / 2 = 99 to 129, centred on 114, the middle of
  // the box.
  const band = {
    top: (height - bandHeight) / 2,
    height: bandHeight,
    borderRadius: bandHeight / 2,
    backgroundColor: useTheme().colors.subtleSurface,
  };
  return (
    <View style={[layout.row, styles.wheels, { height }]}>
      <View style={[styles.band, band]} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  wheels: { justifyContent: 'center', overflow: 'hidden' },
  band: { position: 'absolute', left: 12, right: 12, pointerEvents: 'none' },
});
