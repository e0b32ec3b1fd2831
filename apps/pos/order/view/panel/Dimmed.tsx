import { StyleSheet, View, type ViewProps } from 'react-native';

/** A part of the panel that fades behind the lease overlay, out of reach of fingers and screen readers. */
export function Dimmed({ when, style, ...props }: ViewProps & { when: boolean }) {
  return <View {...props} aria-hidden={when} style={[style, when && styles.dimmed]} />;
}

const styles = StyleSheet.create({
  dimmed: { opacity: 0.2, pointerEvents: 'none' },
});
