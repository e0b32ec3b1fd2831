import { useEffect, useState } from 'react';

/** Nobody can read what has come up, and choose, any sooner. */
const SETTLED_MS = 600;

/**
 * For a control that does harm where staff may still be pressing what was there before. `shown` names what is on view;
 * false until that has been there for a moment.
 */
export function useSettled(shown: string): boolean {
  const [settled, setSettled] = useState<string | null>(null);
  useEffect(() => {
    const wait = setTimeout(() => setSettled(shown), SETTLED_MS);
    return () => clearTimeout(wait);
  }, [shown]);
  return settled === shown;
}
