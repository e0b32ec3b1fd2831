/*
 * Asks a control for its list at once and then every second until the component unmounts or `name`
 * changes. A failed request is ignored, so the last list stays on show until one succeeds.
 */
import { useEffect, useState } from 'react';
import { reuseJsonSnapshot } from '@/lib/json';
import { control } from '../outsideWorld';

const POLL_MS = 1_000;

/** What one of the local backend's controls lists, kept current. */
export function usePolledList<Entry>(name: string): Entry[] {
  const [entries, setEntries] = useState<Entry[]>([]);
  useEffect(() => {
    const load = () =>
      control<Entry[]>(name).then(
        (all) => setEntries((shown) => reuseJsonSnapshot(shown, all)),
        () => undefined,
      );
    void load();
    const poll = setInterval(load, POLL_MS);
    return () => clearInterval(poll);
  }, [name]);
  return entries;
}
