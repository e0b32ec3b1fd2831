import { useEffect, useState } from 'react';

/** Whether this time has passed since the first drawing, or since the time was last changed. Once it has, it stays so. */
export function useHasPassed(waitMs: number): boolean {
  const [hasPassed, setPassed] = useState(false);
  useEffect(() => {
    const wait = setTimeout(() => setPassed(true), waitMs);
    return () => clearTimeout(wait);
  }, [waitMs]);
  return hasPassed;
}
