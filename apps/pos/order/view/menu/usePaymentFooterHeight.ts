import { useEffect, useRef, useState } from 'react';
import { useReducedMotion } from '@/ui/useReducedMotion';

const DURATION_MS = 420;

/** A plain number, redrawn each frame, because the grid lays out its cards by it. */
export function usePaymentFooterHeight(isWanted: boolean, fullHeight: number): number {
  const target = isWanted ? fullHeight : 0;
  const reducedMotion = useReducedMotion();
  const [height, setHeight] = useState(target);
  const shown = useRef(height);

  useEffect(() => {
    const from = shown.current;
    if (from === target) return;
    function show(value: number) {
      shown.current = value;
      setHeight(value);
    }
    if (reducedMotion) return show(target);

    let startedAt: number | undefined;
    let frame = requestAnimationFrame(function step(now) {
      startedAt ??= now;
      const remaining = 1 - Math.min(1, (now - startedAt) / DURATION_MS);
      show(target + (from - target) * remaining ** 3);
      if (remaining > 0) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [target, reducedMotion]);

  return height;
}
