import { Canvas } from '@shopify/react-native-skia';
import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';

interface TrackedCanvasProps {
  style?: StyleProp<ViewStyle>;
  label: string;
  /** Drawing nodes. They have a renderer of their own, so no React context reaches them. */
  children: ReactNode;
}

export function TrackedCanvas({ style, label, children }: TrackedCanvasProps) {
  return (
    <View accessible role="img" aria-label={label} style={style}>
      <Canvas style={FILL}>{children}</Canvas>
    </View>
  );
}

const FILL: ViewStyle = { width: '100%', height: '100%' };
