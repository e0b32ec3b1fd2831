import { useEffect, useEffectEvent, useState } from 'react';

interface BackgroundRead<Value> {
  /** All that the answer depends on: it is read again when one of them changes. Null reads nothing. */
  question: readonly (string | number | null | undefined)[] | null;
  read(signal: AbortSignal): Promise<Value>;
  /** Merges a burst of changes into one read. */
  delayMs?: number;
  onAnswer?(): void;
  onFailure(error: unknown): void;
}

interface Outcome<Value> {
  asked: string;
  value?: Value;
  failed: boolean;
}

/** The answer to the latest question. An earlier one is cancelled, and its answer never shows. */
export function useBackgroundRead<Value>({ question, delayMs = 0, ...handlers }: BackgroundRead<Value>) {
  const asked = question && JSON.stringify(question);
  const [outcome, setOutcome] = useState<Outcome<Value> | null>(null);
  const read = useEffectEvent(handlers.read);
  const onAnswer = useEffectEvent(() => handlers.onAnswer?.());
  const onFailure = useEffectEvent(handlers.onFailure);

  useEffect(() => {
    if (asked === null) return;
    const run = new AbortController();
    const start = setTimeout(async () => {
      try {
        const value = await read(run.signal);
        if (run.signal.aborted) return;
        setOutcome({ asked, value, failed: false });
        onAnswer();
      } catch (error) {
        if (run.signal.aborted) return;
        setOutcome({ asked, failed: true });
        onFailure(error);
      }
    }, delayMs);
    return () => {
      clearTimeout(start);
      run.abort();
      setOutcome(null);
    };
  }, [asked, delayMs]);

  const current = outcome?.asked === asked ? outcome : null;
  return { value: current?.value, failed: current?.failed ?? false, loading: asked !== null && !current };
}
