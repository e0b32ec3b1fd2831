import { cancelPress } from '../touches.web';
import { restingOffset } from './restingOffset';
import type { Scroller } from './scroller.web';

const DRAG_SLOP = 8;
/** The release velocity is that of the last stretch of this length. */
const VELOCITY_WINDOW_MS = 100;

/** Pointer events that an inner scroller has taken, so that the ones around it stand back. */
const taken = new WeakSet<Event>();

interface Drag {
  down: PointerEvent;
  /** The last position, once the pointer has passed the slop. */
  last: number | null;
  /** The part of the travel that the view, which scrolls in whole pixels, has not made yet. */
  remainder: number;
  trail: { at: number; position: number }[];
}

function velocityOf({ trail }: Drag, now: number): number {
  const recent = trail.filter(({ at }) => now - at <= VELOCITY_WINDOW_MS);
  const first = recent[0];
  const last = recent.at(-1);
  return first && last && now > first.at ? (first.position - last.position) / (now - first.at) : 0;
}

/** Drags and flings the scroller with a finger or the mouse. */
export function followPointer(scroller: Scroller, signal: AbortSignal): void {
  const { node, along } = scroller;
  const positionOf = (event: PointerEvent) => along(event.clientX, event.clientY);
  let drag: Drag | null = null;

  function take(current: Drag, event: PointerEvent) {
    taken.add(current.down);
    current.last = positionOf(event);
    cancelPress();
    scroller.grab();
  }

  function onDown(down: PointerEvent) {
    const selectsText = down.pointerType === 'mouse' && (down.target as Element).matches('input, textarea');
    if (!down.isPrimary || down.button !== 0 || selectsText || !scroller.owns(down.target)) return;
    if ((down.target as Element).closest('[data-own-drag]')) return;
    drag = { down, last: null, remainder: 0, trail: [] };
    // A touch on a moving list catches it and presses nothing.
    if (scroller.halt()) take(drag, down);
  }

  function onMove(event: PointerEvent) {
    if (drag?.down.pointerId !== event.pointerId) return;
    const position = positionOf(event);
    drag.trail = [...drag.trail.slice(-20), { at: event.timeStamp, position }];
    if (drag.last !== null) {
      const wanted = scroller.offset() + drag.last - position + drag.remainder;
      scroller.moveTo(wanted);
      drag.remainder = (wanted - scroller.offset()) % 1;
      drag.last = position;
      return;
    }
    const dx = Math.abs(event.clientX - drag.down.clientX);
    const dy = Math.abs(event.clientY - drag.down.clientY);
    if (Math.max(dx, dy) < DRAG_SLOP) return;
    if (along(dx < dy, dy < dx) || taken.has(drag.down) || scroller.props().scrollEnabled === false) {
      drag = null;
      return;
    }
    take(drag, drag.down);
    onMove(event);
  }

  function onUp(event: PointerEvent) {
    if (drag?.down.pointerId !== event.pointerId) return;
    const ended = drag;
    drag = null;
    if (ended.last === null) return;
    const velocity = event.type === 'pointerup' ? velocityOf(ended, event.timeStamp) : 0;
    scroller.release(restingOffset(scroller.offset(), velocity, scroller.max(), scroller.props()));
  }

  node.addEventListener('pointerdown', onDown, { signal });
  // Otherwise the browser takes the mouse for dragging a picture.
  node.addEventListener('dragstart', (event) => event.preventDefault(), { signal });
  // Moves reach an inner scroller first; the window hears those that have left the view.
  node.addEventListener('pointermove', onMove, { signal });
  window.addEventListener('pointermove', (event) => node.contains(event.target as Node) || onMove(event), {
    signal,
  });
  window.addEventListener('pointerup', onUp, { signal, capture: true });
  window.addEventListener('pointercancel', onUp, { signal, capture: true });
}
