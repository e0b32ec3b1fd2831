/*
 * Layers a glass pill from the bottom up: a blur in light mode only, a flat background colour, a
 * faint gradient tint and a gradient border. The fills stretch over the parent, while the border
 * takes its width from a shared value. That value can change during an animation without a new
 * render of this memoised component.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { GradientBorder } from '@/ui/glass/GradientBorder';
import { GLASS_BORDER_LOCATIONS, glassBorderColors, pointsForAngle } from '@/ui/glass/glassGeometry';
import { PosBlurView } from '@/ui/glass/PosBlurView';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import { ENTRY_HEIGHT, EXPANDED_WIDTH } from '../model/navigationGeometry';

const ANGLE = -66.75;
/**
 * Worked out once for the expanded width, so the tint keeps one direction while the width
 * animates; only the border gets the live width.
 */
const TINT_DIRECTION = pointsForAngle(ANGLE, EXPANDED_WIDTH, ENTRY_HEIGHT);
const RIM_STRENGTH = { light: 0.8, dark: 0.2 };

/** The glass of the pill beneath the selected entry. */
export const HighlightMaterial = memo(function HighlightMaterial({ width }: { width: SharedValue<number> }) {
  const { colors, mode } = useTheme();
  return (
    <>
      {mode === 'light' && (
        <PosBlurView surface intensity={35} tint="light" style={StyleSheet.absoluteFill} />
      )}
      <View style={[StyleSheet.absoluteFill, { backgroundColor: colors.bottomNavigationGlassBackground }]} />
      <LinearGradient
        colors={[withAlpha(colors.glassTint, 1), withAlpha(colors.glassTint, 0)]}
        {...TINT_DIRECTION}
        style={[StyleSheet.absoluteFill, styles.tint]}
      />
      <GradientBorder
        colors={glassBorderColors(colors.glassHighlight, mode === 'light', RIM_STRENGTH[mode])}
        locations={GLASS_BORDER_LOCATIONS}
        angle={ANGLE}
        animatedWidth={width}
        height={ENTRY_HEIGHT}
        borderRadius={ENTRY_HEIGHT / 2}
      />
    </>
  );
});

/**
 * Scales the whole gradient, so the tint fades from 3% to nothing.
 */
const styles = StyleSheet.create({ tint: { opacity: 0.03 } });
