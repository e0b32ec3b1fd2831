import { exactBackendNow } from '@/lib/backendTime';
import { isRecord } from '@/lib/json';
import { CALL_LIMIT_MS } from './client';
import { callRpc } from './rpc';

const TOO_LATE = 412;

/**
 * Sends a change that must not be made any more once staff have heard that it failed, and have done something else. Its
 * header says until when an answer is awaited, for the backend to refuse it after that. A backend may ignore it.
 */
export async function whileAwaited<Answer>(
  limitMs: number,
  send: (headers?: Record<string, string>) => Promise<Answer>,
): Promise<Answer> {
  try {
    return await send({ 'x-pos-until': new Date(exactBackendNow() + limitMs).toISOString() });
  } catch (error) {
    // It is still awaited, so this device's clock has been set since the last answer. A refused change did nothing.
    if (isRecord(error) && error.status === TOO_LATE) return send();
    throw error;
  }
}

/** Calls a function so. */
export const callWhileAwaited = (name: string, params: object, signal?: AbortSignal): Promise<unknown> =>
  whileAwaited(CALL_LIMIT_MS, (headers) => callRpc(name, params, signal, headers));
