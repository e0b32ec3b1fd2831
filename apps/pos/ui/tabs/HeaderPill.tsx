/*
 * Draws a header tab in one of two shells around the same content: glass for the selected tab in
 * dark mode, a plain touchable otherwise. Both shells are given the same handlers and
 * accessibility props.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GlassButton } from '../buttons/GlassButton';
import { Touchable } from '../buttons/Touchable';
import { lightWhiteControlStyle, lightWhiteControlTextStyle } from '../buttons/whiteControl';
import { FULLY_ROUNDED, layout } from '../layout';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';
import { FAINT_GLASS } from './faintGlass';

interface HeaderPillProps {
  label: string;
  selected: boolean;
  icon?: ReactNode;
  onPress(): void;
  /**
   * Giving this also adds the accessibility hint about layout actions.
   */
  onLongPress?(): void;
  disabled?: boolean;
  height?: number;
  fontSize?: number;
  horizontalPadding?: number;
}

/** One pill-shaped tab of a screen's header. */
export function HeaderPill({
  label,
  selected,
  icon,
  height = 35,
  fontSize = 15,
  horizontalPadding = 15,
  ...presses
}: HeaderPillProps) {
  const { mode } = useTheme();
  // `presses` holds `onPress`, `onLongPress` and `disabled`, the props not taken out by name
  // above.
  const tab = {
    ...presses,
    role: 'tab' as const,
    'aria-label': label,
    'aria-selected': selected,
    accessibilityHint: presses.onLongPress && 'Long press for layout actions',
  };
  const content = (
    <View style={[layout.row, { gap: 9, paddingHorizontal: horizontalPadding }]}>
      {icon}
      <Text
        size={fontSize}
        weight="medium"
        color={selected ? 'primaryText' : 'secondaryText'}
        numberOfLines={1}
        style={selected && lightWhiteControlTextStyle(mode, 'white')}
      >
        {label}
      </Text>
    </View>
  );

  if (selected && mode === 'dark') {
    return (
      <GlassButton {...tab} {...FAINT_GLASS} height={height} borderRadius={FULLY_ROUNDED}>
        {content}
      </GlassButton>
    );
  }
  // A selected tab gets here only outside dark mode. Its active opacity of 1 means a press does
  // not dim it.
  return (
    <Touchable
      {...tab}
      activeOpacity={selected ? 1 : 0.7}
      style={[styles.pill, { height }, selected && styles.frosted]}
    >
      {content}
    </Touchable>
  );
}

/**
 * Used for the fill and passed to the control style, which can name `light` outright since a
 * selected tab in dark mode is glass.
 */
const FROSTED = 'rgba(255,255,255,0.5)';

const styles = StyleSheet.create({
  pill: { borderRadius: FULLY_ROUNDED, alignItems: 'center', justifyContent: 'center' },
  frosted: { backgroundColor: FROSTED, ...lightWhiteControlStyle('light', FROSTED) },
});
