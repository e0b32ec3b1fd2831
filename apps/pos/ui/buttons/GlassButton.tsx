import { StyleSheet, View } from 'react-native';
import { type GlassLook, GlassSurface } from '../glass/GlassSurface';
import { layout } from '../layout';
import { lightColors } from '../theme/colors';
import { useTheme } from '../theme/useTheme';
import { Touchable, type TouchableProps } from './Touchable';
import { lightWhiteControlStyle, lightWhiteControlTextStyle } from './whiteControl';

export interface GlassButtonProps extends TouchableProps, GlassLook {
  height?: number;
  width?: number;
  borderRadius?: number;
  borderless?: boolean;
  /** Dark mode: paint the fill under the glass as well. */
  paintContainerBackground?: boolean;
  /** Light mode: lift the content of a white control. */
  raiseWhiteContent?: boolean;
  /** Take the size that the parent gives instead of `height` and `width`. */
  fill?: boolean;
}

function flatBorderColor(fillColor: string): string {
  const isPrimary = fillColor.toUpperCase() === lightColors.primaryButton;
  return isPrimary ? lightColors.primaryButtonBorder : 'rgba(0,0,0,0.15)';
}

/** The base button: a flat shape in light mode, glass in dark mode. */
export function GlassButton({
  children,
  backgroundColor,
  height = 30,
  width,
  borderRadius = 9,
  borderless = false,
  borderColors,
  glassEffect,
  backgroundGlassEffect,
  blurIntensity = 35,
  blurTint,
  angle,
  fitGradientToEllipse = width === height && borderRadius >= height / 2,
  paintContainerBackground = true,
  raiseWhiteContent = true,
  fill = false,
  style,
  ...touchable
}: GlassButtonProps) {
  const { colors, mode } = useTheme();
  const color = backgroundColor ?? colors.primaryButton;
  const shape = [{ borderRadius }, fill ? styles.stretched : { height, width }];

  if (mode === 'light') {
    const whiteControl = lightWhiteControlStyle(mode, color);
    return (
      <Touchable {...touchable} style={[shape, !borderless && whiteControl, style]}>
        <View style={[layout.decoration, { borderRadius, backgroundColor: color }]} />
        <View style={[styles.content, raiseWhiteContent && lightWhiteControlTextStyle(mode, color)]}>
          {children}
        </View>
        {!borderless && !whiteControl && (
          <View
            style={[layout.decoration, { borderRadius, borderWidth: 1, borderColor: flatBorderColor(color) }]}
          />
        )}
      </Touchable>
    );
  }

  const glass = { borderColors, glassEffect, backgroundGlassEffect, blurIntensity, blurTint, angle };
  // A caller's style may resize the button, and then the rim has to measure itself.
  const knownSize = fill || style ? undefined : { width, height };
  return (
    <Touchable {...touchable} style={[shape, paintContainerBackground && { backgroundColor: color }, style]}>
      <GlassSurface
        {...glass}
        {...knownSize}
        backgroundColor={color}
        borderWidth={borderless ? 0 : 1}
        borderRadius={borderRadius}
        fitGradientToEllipse={fitGradientToEllipse}
        style={styles.stretched}
      >
        <View style={styles.content}>{children}</View>
      </GlassSurface>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  stretched: { alignSelf: 'stretch', flexGrow: 1, flexShrink: 1 },
  content: {
    flexGrow: 1,
    flexShrink: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
  },
});
