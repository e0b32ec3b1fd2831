import { type ReactNode, useEffect, useRef } from 'react';
import { flattenedText } from './flattenedText';
import { showNotices } from './showNotices';

/** Raises an error notice each time the error text changes to a new one. */
export function useErrorToast(
  error: string | null | undefined,
  title = 'Something went wrong',
  background = false,
): void {
  const lastSeen = useRef<typeof error>('');
  useEffect(() => {
    if (error && error !== lastSeen.current)
      showNotices([{ kind: 'error', title, message: error, background }]);
    lastSeen.current = error;
  }, [error, title, background]);
}

/** Stands where an inline error would, and raises its text as a notice instead. */
export function ErrorToast({ children }: { children: ReactNode }) {
  useErrorToast(flattenedText(children));
  return null;
}
