import type { Ref } from 'react';
import { Text as NativeText, type TextProps as NativeTextProps, type TextStyle } from 'react-native';
import type { ColorName } from './theme/colors';
import { type FontWeight, fonts } from './theme/fonts';
import { useTheme } from './theme/useTheme';

/** Beyond this, a small tablet has no room for a price beside its dish. */
const LARGEST_SYSTEM_SCALE = 1.3;

export interface TextProps extends NativeTextProps {
  size?: number;
  weight?: FontWeight;
  /** The name of a theme colour, or any colour. */
  color?: ColorName | (string & {});
  lineHeight?: number;
  align?: TextStyle['textAlign'];
  'aria-live'?: 'polite' | 'assertive';
  ref?: Ref<NativeText>;
}

export function Text({
  size = 15,
  weight = 'regular',
  color = 'primaryText',
  lineHeight,
  align,
  style,
  'aria-live': live,
  ...props
}: TextProps) {
  const { colors } = useTheme();
  const face: TextStyle = {
    fontFamily: fonts[weight],
    fontSize: size,
    color: colors[color as ColorName] ?? color,
    lineHeight,
    textAlign: align,
  };
  // On Android a text knows only the older name of this prop.
  return (
    <NativeText
      accessibilityLiveRegion={live}
      maxFontSizeMultiplier={LARGEST_SYSTEM_SCALE}
      {...props}
      style={[face, style]}
    />
  );
}
