import { useEffect } from 'react';
import type { TouchGateProps, TouchJudge } from './TouchGate';

function watchTouches(judge: TouchJudge, signal: AbortSignal) {
  function on<Type extends keyof WindowEventMap>(type: Type, handle: (event: WindowEventMap[Type]) => void) {
    // The simulator's panel lies outside the body, and is no part of the tablet.
    const inApp = (event: WindowEventMap[Type]) =>
      document.body.contains(event.target as Node) && handle(event);
    window.addEventListener(type, inApp, { capture: true, signal });
  }
  function withhold(event: UIEvent) {
    // The click of a key or a screen reader has no click count.
    if (event.detail === 0 || !judge.isStray()) return;
    event.stopPropagation();
    event.preventDefault();
  }
  const lift = ({ clientX: x, clientY: y }: MouseEvent) => judge.up({ x, y });

  on('pointerdown', ({ clientX: x, clientY: y, timeStamp: at, target, isPrimary }) =>
    judge.down({ x, y, at, view: target as Node, joins: !isPrimary }),
  );
  on('touchstart', (event) => judge.isStray() && event.stopPropagation());
  on('mousedown', withhold);
  on('pointerup', lift);
  on('pointercancel', lift);
  on('click', (event) => {
    // The tap's work is done in this event, which comes a little after the lift.
    if (event.detail > 0) lift(event);
    withhold(event);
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
