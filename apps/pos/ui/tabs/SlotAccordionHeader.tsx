/*
 * Renders a pressable header that screen readers hear as a button with an open or closed state. It
 * keeps no state of its own: `expanded` comes in as a prop, and a press goes out through
 * `onPress`, once the coming change of layout has been set to animate. The theme and `expanded`
 * together set the strength of the shine behind the children.
 */
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { type GestureResponderEvent, StyleSheet } from 'react-native';
import { animateNextLayout } from '@/platform/layoutAnimation';
import { Pressable } from '../buttons/Pressable';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { useReducedMotion } from '../useReducedMotion';

interface SlotAccordionHeaderProps {
  expanded: boolean;
  /** For screen readers; what is seen is `children`. */
  label: string;
  onPress(): void;
  children: ReactNode;
  height?: number;
  /** No shine, padding or margin. */
  plain?: boolean;
}

const TOGGLE_MS = 220;
const LEFT_TO_RIGHT = { start: { x: 0, y: 0.5 }, end: { x: 1, y: 0.5 } };

/** The header of a collapsible group. The change of layout that its press causes is animated. */
export function SlotAccordionHeader({
  expanded,
  label,
  onPress,
  children,
  height = 62,
  plain = false,
}: SlotAccordionHeaderProps) {
  const { mode } = useTheme();
  const reducedMotion = useReducedMotion();
  const darkShine = expanded ? 0.1 : 0.05;
  // Light mode gives 0.6 either way; otherwise it is 0.1 when expanded and 0.05 when collapsed.
  const shine = `rgba(255,255,255,${mode === 'light' ? 0.6 : darkShine})`;

  function toggle(press: GestureResponderEvent) {
    // Has to come before `onPress`, whose change of layout is the one to animate.
    if (!reducedMotion) animateNextLayout(press, TOGGLE_MS);
    onPress();
  }

  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={expanded}
      onPress={toggle}
      style={[styles.header, { height }, !expanded && styles.collapsed, plain && styles.plain]}
    >
      {!plain && (
        <LinearGradient
          {...LEFT_TO_RIGHT}
          colors={[shine, 'rgba(255,255,255,0)']}
          locations={[0, 0.75]}
          style={layout.decoration}
        />
      )}
      {children}
    </Pressable>
  );
}

/**
 * `plain` is applied last, so its zero margin overrides the 7 of `collapsed`.
 */
const styles = StyleSheet.create({
  header: {
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderTopLeftRadius: 12,
    borderTopRightRadius: 12,
    overflow: 'hidden',
  },
  collapsed: { borderBottomLeftRadius: 12, borderBottomRightRadius: 12, marginBottom: 7 },
  plain: { flexGrow: 1, flexShrink: 1, paddingHorizontal: 0, marginBottom: 0 },
});
