import { StyleSheet } from 'react-native';

/** A corner radius that makes a pill of any height. */
export const FULLY_ROUNDED = 999;

/** The arrangements that nearly every screen needs. */
export const layout = StyleSheet.create({
  fill: { flex: 1 },
  shrink: { flexShrink: 1 },
  row: { flexDirection: 'row', alignItems: 'center' },
  centered: { alignItems: 'center', justifyContent: 'center' },
  /** Covers its parent and lets every touch through. */
  decoration: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'none' },
});
