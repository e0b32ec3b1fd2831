import { useEffect } from 'react';
import type { TouchedView, TouchGateProps, TouchJudge, Verdict } from './TouchGate';

const REMEMBERED_TOUCHES = 10;

const viewOf = (event: Event) => event.target as unknown as TouchedView;

function watchTouches(judge: TouchJudge, signal: AbortSignal) {
  function on<Type extends keyof WindowEventMap>(type: Type, handle: (event: WindowEventMap[Type]) => void) {
    // The simulator's panel lies outside the body, and is no part of the tablet.
    const inApp = (event: WindowEventMap[Type]) =>
      document.body.contains(event.target as Node) && handle(event);
    window.addEventListener(type, inApp, { capture: true, signal });
  }
  function withhold(event: UIEvent) {
    event.stopPropagation();
    event.preventDefault();
  }
  const lift = ({ clientX: x, clientY: y }: MouseEvent) => judge.up({ x, y });

  // A busy page hears of the next touches before a tap's click, which then falls on whatever has come up by then.
  let touches: { pointerId: number; isStrayOn: Verdict }[] = [];

  on('pointerdown', (event) => {
    const { clientX: x, clientY: y, timeStamp: at, pointerId, isPrimary } = event;
    const isStrayOn = judge.down({ x, y, at, view: viewOf(event), joins: !isPrimary });
    touches = [{ pointerId, isStrayOn }, ...touches].slice(0, REMEMBERED_TOUCHES);
  });
  on('touchstart', (event) => judge.isStray() && event.stopPropagation());
  on('mousedown', (event) => event.detail > 0 && judge.isStray() && withhold(event));
  on('pointerup', lift);
  on('pointercancel', lift);
  on('click', (event) => {
    // The click of a key or a screen reader has no click count.
    if (event.detail === 0) return;
    const own = touches.find(({ pointerId }) => pointerId === event.pointerId);
    if (own ? own.isStrayOn(viewOf(event)) : judge.isStray()) withhold(event);
    // The tap's work is done in this event, which comes a little after the lift.
    if (!own || own === touches[0]) lift(event);
  });
}

/** Listens at the window, since modal windows lie outside the app's own element. */
export function TouchGate({ judge, children }: TouchGateProps) {
  useEffect(() => {
    const mounted = new AbortController();
    watchTouches(judge, mounted.signal);
    return () => mounted.abort();
  }, [judge]);
  return children;
}
