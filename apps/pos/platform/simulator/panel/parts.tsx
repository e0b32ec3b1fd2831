import { type ReactNode, useState } from 'react';
import { errorMessage } from '@/lib/errors';

export function Row({ children }: { children: ReactNode }) {
  return <div className="row">{children}</div>;
}

export function Hint({ children }: { children: ReactNode }) {
  return <p className="hint">{children}</p>;
}

/** A button that waits for its action and shows the failure beside itself. */
export function Action({ label, run }: { label: string; run(): unknown }) {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState('');
  async function press() {
    setBusy(true);
    setFailure('');
    try {
      await run();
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
