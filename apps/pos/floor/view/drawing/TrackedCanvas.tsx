/*
 * Puts a drawing in a styled box and, while enabled, covers it with an empty view that presents
 * the whole drawing to assistive technology as one labelled image.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { DrawingView, type DrawingViewProps } from '@/platform/skia/DrawingView';

interface TrackedCanvasProps extends DrawingViewProps {
  style?: StyleProp<ViewStyle>;
  label: string;
}

export function TrackedCanvas({ style, label, enabled = true, children }: TrackedCanvasProps) {
  return (
    <View style={style}>
      <DrawingView enabled={enabled}>{children}</DrawingView>
      {enabled && <View accessible role="img" aria-label={label} style={StyleSheet.absoluteFill} />}
    </View>
  );
}
