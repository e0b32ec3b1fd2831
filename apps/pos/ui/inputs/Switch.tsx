import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { Pressable } from '../buttons/Pressable';
import { FULLY_ROUNDED, layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { useReducedMotion } from '../useReducedMotion';

const WIDTH = 48;
const THUMB = 24;
const INSET = 2;

interface SwitchProps {
  'aria-label': string;
  value: boolean;
  onValueChange(value: boolean): void;
  disabled?: boolean;
  /** The track while it is on, unless the theme's. */
  color?: string;
  /** Stand before the track, and can be tapped like it. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Drawn here because the system's own differs from one Android version to the next. */
export function Switch({
  value,
  onValueChange,
  disabled = false,
  color,
  children,
  style,
  ...label
}: SwitchProps) {
  const { colors, mode } = useTheme();
  const transitionDuration = useReducedMotion() ? 0 : 160;
  const offColor = mode === 'dark' ? '#3D444D' : '#D1D5DB';
  const track = {
    backgroundColor: value ? (color ?? colors.switchColor) : offColor,
    opacity: disabled ? 0.5 : 1,
  };
  const transform = [{ translateX: value ? WIDTH - THUMB - 2 * INSET : 0 }];
  return (
    <Pressable
      {...label}
      role="switch"
      aria-checked={value}
      disabled={disabled}
      // A row's would reach over the row above.
      hitSlop={children ? 0 : 10}
      onPress={() => onValueChange(!value)}
      style={[layout.row, style]}
    >
      {children}
      <Animated.View
        style={[styles.track, track, { transitionProperty: 'backgroundColor', transitionDuration }]}
      >
        <Animated.View
          style={[styles.thumb, { transform, transitionProperty: 'transform', transitionDuration }]}
        />
      </Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  track: { width: WIDTH, padding: INSET, borderRadius: FULLY_ROUNDED },
  thumb: {
    width: THUMB,
    height: THUMB,
    borderRadius: FULLY_ROUNDED,
    backgroundColor: '#FFFFFF',
    boxShadow: '0 1px 3px rgba(0, 0, 0, 0.25)',
  },
});
