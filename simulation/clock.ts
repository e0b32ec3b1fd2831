import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { onTestFinished } from 'vitest';
import { singleFlight } from '@/lib/singleFlight';

const BACKEND_TICK_MS = 3_000;

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Keeps the restaurant's clock up with the devices', so that a lease lapses when a till expects it to. */
export function keepBackendInStep({ control }: TestRestaurant): void {
  // A backend that has crashed catches up at a later tick.
  const catchUp = singleFlight(() =>
    control('set-clock', { now: new Date().toISOString() }).catch(() => null),
  );
  const ticker = setInterval(catchUp, BACKEND_TICK_MS);
  onTestFinished(() => clearInterval(ticker));
}

/** Tries again each second, as staff do, and fails with the last problem when that has not helped for too long. */
export async function persist<Result>(what: string, attempt: () => Promise<Result>): Promise<Result> {
  const MAX_ATTEMPTS = 400;
  for (let attempts = 1; ; attempts++) {
    try {
      return await attempt();
    } catch (cause) {
      if (attempts === MAX_ATTEMPTS) throw new Error(`Could not ${what}.`, { cause });
      await pause(1_000);
    }
  }
}
