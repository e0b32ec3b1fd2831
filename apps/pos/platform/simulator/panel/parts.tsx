/*
 * Supplies the small building blocks that the sections are made of. `Row` and `Hint` carry only a
 * class for the stylesheet, `Toggle` and `Choice` leave their value to the caller, and `Action`
 * alone keeps state: whether it is running and how it ended.
 */
import { type ReactNode, useState } from 'react';
import { errorMessage } from '@/lib/errors';

export function Row({ children }: { children: ReactNode }) {
  return <div className="row">{children}</div>;
}

export function Hint({ children }: { children: ReactNode }) {
  return <p className="hint">{children}</p>;
}

interface ActionProps {
  label: string;
  /** Says that it has worked, where nothing else does. */
  done?: string;
  run(): unknown;
}

/**
 * Defined outside the component so that the ref stays the same function: React then calls it when
 * the line appears, not on each render, and passes null when the line goes.
 */
const bringIntoView = (line: HTMLElement | null) => line?.scrollIntoView({ block: 'nearest' });

/** A button that waits for its action and shows beside itself how that went. */
export function Action({ label, done, run }: ActionProps) {
  const [busy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<{ role: 'status' | 'alert'; text?: string }>();
  async function press() {
    setBusy(true);
    // Removes the old line first, so that a repeated message is mounted anew and scrolled to
    // again.
    setOutcome(undefined);
    try {
      // `await` takes plain results as well as promises, and a synchronous throw also ends in the
      // `catch`.
      await run();
      setOutcome({ role: 'status', text: done });
    } catch (error) {
      setOutcome({ role: 'alert', text: errorMessage(error, 'That did not work.') });
    } finally {
      setBusy(false);
    }
  }
  return (
    <>
      <button type="button" disabled={busy} onClick={press}>
        {label}
      </button>
      {outcome?.text && (
        <p ref={bringIntoView} role={outcome.role}>
          {outcome.text}
        </p>
      )}
    </>
  );
}

export function Toggle({ label, on, set }: { label: string; on: boolean; set(on: boolean): void }) {
  return (
    <label>
      <input type="checkbox" checked={on} onChange={(event) => set(event.target.checked)} />
      {label}
    </label>
  );
}

interface ChoiceProps<Value extends string> {
  label: string;
  options: Record<Value, string>;
  value: Value;
  set(value: Value): void;
}

export function Choice<Value extends string>({ label, options, value, set }: ChoiceProps<Value>) {
  return (
    <label>
      {label}
      <select aria-label={label} value={value} onChange={(event) => set(event.target.value as Value)}>
        {Object.entries<string>(options).map(([option, text]) => (
          <option key={option} value={option}>
            {text}
          </option>
        ))}
      </select>
    </label>
  );
}
