import { withDeadline } from '@/lib/withDeadline';
import type { Fetch } from '@/platform/network';
import { checkPosConnection, reportPosConnected } from './posConnection';

const abortError = (message: string) => Object.assign(new Error(message), { name: 'AbortError' });

export const requestCancelled = () => abortError('POS request cancelled.');
export const requestTimedOut = () => abortError('POS connection timed out. Check your connection and retry.');

/** Limits each request, and tells the connectivity monitor how it went. */
export function withRequestTimeout(request: Fetch, limitMs: number): Fetch {
  return async (url, init) => {
    const signal = init?.signal;
    try {
      const response = await withDeadline((own) => request(url, { ...init, signal: own }), {
        limitMs,
        signal,
        timedOut: requestTimedOut,
        cancelled: requestCancelled,
      });
      if (!signal?.aborted && response.status < 500) reportPosConnected();
      return response;
    } catch (error) {
      if (!signal?.aborted) checkPosConnection();
      throw error;
    }
  };
}
