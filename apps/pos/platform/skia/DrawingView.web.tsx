import { Skia } from '@shopify/react-native-skia';
import { SkiaSGRoot } from '@shopify/react-native-skia/lib/module/sksg/Reconciler';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { DrawingViewProps } from './DrawingView';
import { showFramesOn } from './frames.web';

const FILL = { position: 'absolute', width: '100%', height: '100%' } as const;

/**
 * Skia's own browser view makes a WebGL context, and compiles its shaders, every time it is mounted, and has the
 * page draw frames while nothing changes. This one drives the same renderer, and shows the pictures that it makes.
 * The last of them stays while the view is off, so a screen comes back whole and is then brought up to date.
 */
export function DrawingView({ enabled = true, children }: DrawingViewProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [renderer, setRenderer] = useState<SkiaSGRoot | null>(null);

  useEffect(() => {
    if (!enabled || !canvas.current) return;
    const { viewId, stop } = showFramesOn(canvas.current);
    const root = new SkiaSGRoot(Skia, viewId);
    // Recording a whole drawing would hold up the frame that shows the screen.
    const start = requestAnimationFrame(() => setRenderer(root));
    return () => {
      cancelAnimationFrame(start);
      setRenderer(null);
      stop();
      void root.unmount();
    };
  }, [enabled]);

  useLayoutEffect(() => {
    if (enabled) void renderer?.render(children);
  }, [enabled, renderer, children]);

  return <canvas ref={canvas} style={FILL} />;
}
