import type { NativeScrollEvent, NativeSyntheticEvent, ScrollViewProps } from 'react-native';
import { clamp } from '@/lib/clamp';

type Phase = 'onScrollBeginDrag' | 'onScrollEndDrag' | 'onMomentumScrollBegin' | 'onMomentumScrollEnd';

const easeOut = (progress: number) => 1 - (1 - progress) ** 3;

function glideMs(distance: number): number {
  if (globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches) return 0;
  return clamp(16 * Math.sqrt(distance), 120, 700);
}

function scrollEvent(node: HTMLElement) {
  const nativeEvent = {
    contentOffset: { x: node.scrollLeft, y: node.scrollTop },
    contentSize: { width: node.scrollWidth, height: node.scrollHeight },
    layoutMeasurement: { width: node.clientWidth, height: node.clientHeight },
  };
  return { nativeEvent, timeStamp: Date.now() } as NativeSyntheticEvent<NativeScrollEvent>;
}

/** Moves one scroll view along its axis and reports the phases of a gesture in the order Android does. */
export function createScroller(node: HTMLElement, props: () => ScrollViewProps) {
  let frame: number | null = null;
  const along = <Value>(horizontal: Value, vertical: Value) => (props().horizontal ? horizontal : vertical);
  const range = (of: Element) => along(of.scrollWidth - of.clientWidth, of.scrollHeight - of.clientHeight);
  const offset = () => along(node.scrollLeft, node.scrollTop);
  const report = (phase: Phase) => props()[phase]?.(scrollEvent(node));

  function moveTo(position: number) {
    node[along('scrollLeft', 'scrollTop')] = position;
  }

  /** Answers whether it was gliding. */
  function halt(): boolean {
    if (frame === null) return false;
    cancelAnimationFrame(frame);
    frame = null;
    return true;
  }

  function release(target: number) {
    report('onScrollEndDrag');
    report('onMomentumScrollBegin');
    const from = offset();
    const duration = glideMs(Math.abs(target - from));
    const startedAt = performance.now();
    const advance = () => {
      const progress =
        duration > 0 && target !== from ? Math.min(1, (performance.now() - startedAt) / duration) : 1;
      moveTo(from + (target - from) * easeOut(progress));
      // The last scroll event arrives a frame after the last move, and momentum ends only then.
      frame = requestAnimationFrame(progress < 1 ? advance : finish);
    };
    const finish = () => {
      frame = null;
      report('onMomentumScrollEnd');
    };
    advance();
  }

  /** Whether input at `target` is this view's, and not that of a wheel or list inside it. */
  function owns(target: EventTarget | null): boolean {
    if (props().scrollEnabled === false || range(node) <= 0) return false;
    for (let inner = target as Element | null; inner && inner !== node; inner = inner.parentElement) {
      const scrollsItself =
        getComputedStyle(inner)[along('overflowX', 'overflowY')] === 'auto' && range(inner) > 0;
      if (scrollsItself || inner.getAttribute('role') === 'slider') return false;
    }
    return true;
  }

  return {
    node,
    props,
    along,
    offset,
    max: () => range(node),
    isGliding: () => frame !== null,
    owns,
    halt,
    moveTo,
    grab: () => report('onScrollBeginDrag'),
    release,
  };
}

export type Scroller = ReturnType<typeof createScroller>;
