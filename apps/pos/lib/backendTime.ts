/** Less is the time that an answer took to come. */
const TOLERANCE_MS = 2 * 60_000;

let aheadMs = 0;

/** Takes the time from an answer's date, where it has one. An answer with an age comes from a cache, and is older. */
export function noteBackendTime({ headers }: Response): void {
  if (headers.has('age')) return;
  const ms = Date.parse(headers.get('date') ?? '') - Date.now();
  if (!Number.isNaN(ms)) aheadMs = ms;
}

/** The time as the backend has it. A tablet's own clock can be hours off, and be put right at any moment. */
export const backendNow = (): number => Date.now() + (Math.abs(aheadMs) > TOLERANCE_MS ? aheadMs : 0);
