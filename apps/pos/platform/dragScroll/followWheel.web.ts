import { clamp } from '@/lib/clamp';
import { createTimer } from '@/lib/timer';
import { snapPointsAround, snaps } from './restingOffset';
import type { Scroller } from './scroller.web';

/** Wheel events closer together than this are one gesture. */
const PAUSE_MS = 120;
/** A notch of a mouse wheel is at least this; the tail of a trackpad's fling is less. */
const NOTCH = 80;

/** Reports the wheel as a drag. A snapping list moves on by one snap point a notch. */
export function followWheel(scroller: Scroller, signal: AbortSignal): void {
  const gesture = createTimer();

  function scrollFreely(delta: number) {
    scroller.halt();
    if (!gesture.isPending()) scroller.grab();
    scroller.moveTo(scroller.offset() + delta);
    gesture.start(PAUSE_MS, () => scroller.release(scroller.offset()));
  }

  function step(delta: number) {
    const isFresh = !gesture.isPending() || Math.abs(delta) >= NOTCH;
    gesture.start(PAUSE_MS, () => {});
    if (!isFresh || scroller.isGliding()) return;
    // Two units off the point it rests on, which a fractional page size may miss by one.
    const nudged = clamp(scroller.offset() + 2 * Math.sign(delta), 0, scroller.max());
    const [before, after] = snapPointsAround(nudged, scroller.max(), scroller.props());
    scroller.grab();
    scroller.release(delta > 0 ? after : before);
  }

  function onWheel(event: WheelEvent) {
    const sideways = event.shiftKey || Math.abs(event.deltaX) > Math.abs(event.deltaY);
    const delta = scroller.along(event.deltaX || event.deltaY, event.deltaY);
    const isAlongAxis = scroller.along(sideways, !sideways) && delta !== 0;
    if (event.defaultPrevented || !isAlongAxis || !scroller.owns(event.target)) return;
    event.preventDefault();
    if (snaps(scroller.props())) step(delta);
    else scrollFreely(delta);
  }

  scroller.node.addEventListener('wheel', onWheel, { signal, passive: false });
  signal.addEventListener('abort', gesture.cancel);
}
