import { useEffect } from 'react';
import { withdrawNotices } from './showNotices';

/** Notices with these titles are about the calling component, and go when it does. Pass a constant. */
export function useOwnNotices(titles: readonly string[]): void {
  useEffect(() => () => withdrawNotices(titles), [titles]);
}
