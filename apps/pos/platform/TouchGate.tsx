import { type ReactNode, useRef } from 'react';
import { type FocusEvent, type GestureResponderEvent, StyleSheet, TextInput, View } from 'react-native';

/** A host view, as both platforms offer it. */
export interface TouchedView {
  parentNode: TouchedView | null;
  children: Iterable<TouchedView>;
  getBoundingClientRect(): { left: number; top: number; right: number; bottom: number };
}

export interface Finger {
  x: number;
  y: number;
  /** When it met the glass, on the clock of `performance.now()`; a busy thread hears of it later. */
  at: number;
  view: TouchedView;
  /** Another finger is down already. */
  joins: boolean;
}

/** Whether a touch must not press this view, which may have come under it since it landed. */
export type Verdict = (view: TouchedView) => boolean;

export interface TouchJudge {
  down(finger: Finger): Verdict;
  /** Unless something has taken the touch over, it may press what it lifts from, however far it has slid there. */
  up(point: { x: number; y: number }, takenOver?: boolean): void;
  /** Whether the latest touch must press nothing. */
  isStray(): boolean;
}

export interface TouchGateProps {
  judge: TouchJudge;
  children: ReactNode;
}

/** A focus that comes later than this after the lift was not the touch's doing. */
const FOCUS_FOLLOWS_MS = 300;

/**
 * Shows the judge every touch, in modal windows too, before any control hears of it. A stray one presses nothing and
 * moves no focus, but may still scroll or drag. Accessibility actions and keys are not touches, and pass by.
 */
export function TouchGate({ judge, children }: TouchGateProps) {
  const undoFocus = useRef<((focused: FocusEvent) => void) | null>(null);
  const judged = useRef<object>(null);

  function start(event: GestureResponderEvent): boolean {
    judged.current = event.nativeEvent;
    const { pageX: x, pageY: y, timestamp: at, touches } = event.nativeEvent;
    const view = event.target;
    const joins = touches.length > 1;
    judge.down({ x, y, at, view: view as TouchedView, joins });
    undoFocus.current = null;
    if (!judge.isStray()) return false;

    // A text field takes the focus natively, whoever the responder is.
    const holder = TextInput.State.currentlyFocusedInput();
    undoFocus.current = ({ target }) => {
      if (target !== view || target === holder) return;
      undoFocus.current = null;
      if (holder) holder.focus();
      else view.blur();
    };
    // The control under the first finger has to be relieved of its press. Otherwise nobody responds at all.
    if (!joins) event.stopPropagation();
    return joins;
  }

  function end(event: GestureResponderEvent, takenOver: boolean) {
    judge.up({ x: event.nativeEvent.pageX, y: event.nativeEvent.pageY }, takenOver);
    const undo = undoFocus.current;
    if (!undo) return;
    setTimeout(() => {
      if (undoFocus.current === undo) undoFocus.current = null;
    }, FOCUS_FOLLOWS_MS);
  }

  return (
    <View
      style={styles.fill}
      onStartShouldSetResponderCapture={start}
      // Once a second finger has made this view the responder, it is not asked about a third, only told.
      onResponderStart={(event) => event.nativeEvent !== judged.current && start(event)}
      onTouchEndCapture={(event) => {
        end(event, false);
        if (judge.isStray()) event.stopPropagation();
      }}
      // This is how a tap ends when a gesture recogniser takes it.
      onTouchCancel={(event) => end(event, true)}
      onFocus={(event) => undoFocus.current?.(event)}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
