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
  /** What to say once it has worked, where nothing else in the panel shows that. */
  done?: string;
  run(): unknown;
}

/** A button that waits for its action and shows the failure beside itself. */
export function Action({ label, done, run }: ActionProps) {
  const [busy, setBusy] = useState(false);
  const [isDone, setDone] = useState(false);
  const [failure, setFailure] = useState('');
  async function press() {
    setBusy(true);
    setDone(false);
    setFailure('');
    try {
      await run();
      setDone(true);
    } catch (error) {
      setFailure(errorMessage(error, 'That did not work.'));
    } finally {
      setBusy(false);
    }
  }
  return (
    <>
      <button type="button" disabled={busy} onClick={press}>
        {label}
      </button>
      {isDone && done && <p role="status">{done}</p>}
      {failure && <p role="alert">{failure}</p>}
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
