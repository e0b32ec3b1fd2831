import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, View } from 'react-native';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { withAlpha } from '../theme/withAlpha';
import { GradientBorder, type GradientBorderProps } from './GradientBorder';
import { GLASS_BORDER_LOCATIONS, glassBorderColors, pointsForAngle } from './glassGeometry';
import { PosBlurView } from './PosBlurView';

/** How a piece of glass looks, whatever its size. */
export interface GlassLook {
  backgroundColor?: string;
  borderColors?: readonly string[];
  /** Strength of the rim's highlight, 0 to 1. */
  glassEffect?: number;
  /** Opacity of the tint gradient, 0 to 1. */
  backgroundGlassEffect?: number;
  blurIntensity?: number;
  blurTint?: 'light' | 'dark';
  angle?: number;
  fitGradientToEllipse?: boolean;
}

interface GlassSurfaceProps extends GlassLook, Omit<GradientBorderProps, 'colors' | 'locations'> {
  /** Take the content's size instead of filling the outer view. */
  fitContent?: boolean;
}

const OPAQUE_COLOR = /^#[0-9a-f]{6}$/i;

export function GlassSurface({
  children,
  backgroundColor,
  fitContent = false,
  borderRadius = 9,
  borderColors,
  glassEffect = 1,
  backgroundGlassEffect = 0.03,
  blurIntensity = 0,
  blurTint = 'light',
  angle = 45,
  style,
  ...border
}: GlassSurfaceProps) {
  const { colors, mode } = useTheme();
  const { width, height, fitGradientToEllipse } = border;
  const fill = backgroundColor ?? colors.glassBackground;
  // Blur is the costly part, and none of it would show through an opaque fill.
  const blurs = blurIntensity > 0 && !OPAQUE_COLOR.test(fill);
  const sizing = fitContent ? styles.fitted : styles.filling;
  const rounded = [layout.decoration, { borderRadius }];

  return (
    <View style={[styles.clipped, { borderRadius, width, height }, style]}>
      <GradientBorder
        {...border}
        angle={angle}
        borderRadius={borderRadius}
        colors={borderColors ?? glassBorderColors(colors.glassHighlight, mode === 'light', glassEffect)}
        locations={GLASS_BORDER_LOCATIONS}
        style={[sizing, !blurs && { backgroundColor: fill }]}
      >
        {/* Only the outer view clips: inside two rounded clips the browser loses the blur. It does not always cut to this
            shape either, so each layer is rounded itself. */}
        {blurs && (
          <>
            <PosBlurView surface intensity={blurIntensity} tint={blurTint} style={rounded} />
            <View style={[rounded, { backgroundColor: fill }]} />
          </>
        )}
        {backgroundGlassEffect > 0 && (
          <LinearGradient
            colors={[withAlpha(colors.glassTint, backgroundGlassEffect), withAlpha(colors.glassTint, 0)]}
            {...pointsForAngle(angle, width ?? height ?? 1, height ?? width ?? 1, fitGradientToEllipse)}
            style={rounded}
          />
        )}
        {children}
      </GradientBorder>
    </View>
  );
}

const styles = StyleSheet.create({
  clipped: { overflow: 'hidden' },
  filling: { flexGrow: 1, flexShrink: 1 },
  fitted: { flexGrow: 0, flexShrink: 1 },
});
