import { Canvas } from '@shopify/react-native-skia';
import type { ReactNode } from 'react';

export interface DrawingViewProps {
  /** Off while the view cannot be seen: its drawing nodes are then unmounted, and it holds no GPU surface. */
  enabled?: boolean;
  /** Drawing nodes. They have a renderer of their own, so no React context reaches them. */
  children: ReactNode;
}

const FILL = { width: '100%', height: '100%' } as const;

/** A GPU canvas that fills its parent. */
export function DrawingView({ enabled = true, children }: DrawingViewProps) {
  return enabled ? <Canvas style={FILL}>{children}</Canvas> : null;
}
