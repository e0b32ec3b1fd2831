import { parseJson } from '@/lib/json';
import type { Fetch } from '@/platform/network';

export const answerBrokeOff = () => new Error('Network request failed: the answer broke off.');

export const claimsJson = ({ headers }: Response): boolean =>
  (headers.get('content-type') ?? '').includes('application/json');

/**
 * `fetch` resolves at the headers. This waits for the body too, so that a limit around it covers both, and fails as a
 * lost connection does when the body breaks off. Android reports no error then, but hands over what came.
 */
export function withWholeAnswer(request: Fetch): Fetch {
  return async (url, init) => {
    const response = await request(url, init);
    const text = await response.text().catch(() => Promise.reject(answerBrokeOff()));
    const json = parseJson(text);
    const isCutShort = text
      ? json === undefined && claimsJson(response)
      : Number(response.headers.get('content-length')) > 0;
    if (isCutShort) throw answerBrokeOff();
    return Object.assign(response, { text: async () => text, json: async () => json ?? JSON.parse(text) });
  };
}
