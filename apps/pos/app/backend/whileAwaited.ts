import { exactBackendNow } from '@/lib/backendTime';
import { hasPassed } from '@/lib/hasPassed';
import { isRecord } from '@/lib/json';
import { CALL_LIMIT_MS } from './client';
import { giveUpChange } from './givenUpChanges';
import { requestTimedOut } from './requestTimeout';
import { callRpc } from './rpc';
import { writeNumber } from './writeNumber';

const TOO_LATE = 412;

/**
 * Sends a change that must not be made any more once staff have heard that it failed, and have done something else. Its
 * headers number it and say until when an answer is awaited, for the backend to refuse it after that, or after a later
 * request that gives it up. A backend may ignore them.
 */
export async function whileAwaited<Answer>(
  limitMs: number,
  send: (headers: Record<string, string>) => Promise<Answer>,
): Promise<Answer> {
  const number = writeNumber();
  const sentAt = Date.now();
  const until = new Date(exactBackendNow() + limitMs).toISOString();
  try {
    return await send({ ...number, 'x-pos-until': until }).catch((error: unknown) => {
      if (!isRecord(error) || error.status !== TOO_LATE) throw error;
      // While a tablet sleeps its time limits stand still, and what was on its way only leaves as it wakes.
      if (hasPassed(sentAt, limitMs)) throw requestTimedOut();
      // It is still awaited, so this device's clock has been set since the last answer. A refused change did nothing.
      return send(number);
    });
  } catch (error) {
    giveUpChange(number['x-pos-write'], limitMs);
    throw error;
  }
}

/** Calls a function so. */
export const callWhileAwaited = (
  name: string,
  params: object,
  signal?: AbortSignal,
  ownHeaders?: Record<string, string>,
): Promise<unknown> =>
  whileAwaited(CALL_LIMIT_MS, (headers) => callRpc(name, params, signal, { ...headers, ...ownHeaders }));
