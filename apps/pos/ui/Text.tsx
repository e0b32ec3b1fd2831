import type { Ref } from 'react';
import { Text as NativeText, type TextProps as NativeTextProps, type TextStyle } from 'react-native';
import { LARGEST_TEXT_SCALE } from './textScale';
import type { ColorName } from './theme/colors';
import { type FontWeight, fonts } from './theme/fonts';
import { useTheme } from './theme/useTheme';

/** Type from this size on is easy to read as it is, and fills the room that it has. */
const DISPLAY_SIZE = 32;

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
      maxFontSizeMultiplier={size < DISPLAY_SIZE ? LARGEST_TEXT_SCALE : 1}
      {...props}
      style={[face, style]}
    />
  );
}

/** What is told beside or below something more important. */
export function SmallText(props: TextProps) {
  return <Text size={14} color="secondaryText" {...props} />;
}
