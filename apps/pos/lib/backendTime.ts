import { clamp } from './clamp';

let aheadMs = 0;

/**
 * An answer's date is a moment between its request and now, to the second, and moves the known time only as far as it must.
 * An answer with an age comes from a cache, and is older.
 */
export function noteBackendTime({ headers }: Response, sentAt = Date.now()): void {
  const date = Date.parse(headers.get('date') ?? '');
  if (headers.has('age') || Number.isNaN(date)) return;
  aheadMs = clamp(aheadMs, date - Date.now(), date + 999 - sentAt);
}

/** The time as the backend has it. A tablet's own clock can be off, by seconds or hours, and be put right at any moment. */
export const backendNow = (): number => Date.now() + aheadMs;
