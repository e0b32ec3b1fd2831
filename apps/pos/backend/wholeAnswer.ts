import { noteBackendTime } from '@/lib/backendTime';
import { parseJson } from '@/lib/json';
import { object } from '@/lib/looseValues';
import type { Fetch } from '@/platform/network';

const GATEWAY_STATUSES = [408, 429, 502, 503, 504];
/** What a function raises. A database that is down or starting has codes of its own, and has refused nothing. */
const RAISED_CODE = /^P[0T]/;
/** A deadlock, a lock that took too long, or a restart: the database gave the change up, and takes it the next time. */
const GIVEN_WAY_CODE = /^(40\w{3}|55P03|57P\d\d)$/;

const answerBrokeOff = () => new Error('Network request failed: the answer broke off.');

export const notAnswered = () => new Error('Network request failed: the backend did not answer.');

export const claimsJson = ({ headers }: Response): boolean =>
  (headers.get('content-type') ?? '').includes('application/json');

/** The backend answers in JSON, or says "nothing" with 204. What comes from a proxy or a gateway refuses nothing. */
export async function isBackendAnswer(response: Response): Promise<boolean> {
  if (response.ok && response.status !== 200) return true;
  const body: unknown = await response.json().catch(() => undefined);
  if (body === undefined) return false;
  const code = String(object(body).code);
  return RAISED_CODE.test(code) || !(GATEWAY_STATUSES.includes(response.status) || GIVEN_WAY_CODE.test(code));
}

/**
 * `fetch` resolves at the headers. This waits for the body too, so that a limit around it covers both, and fails as a
 * lost connection does when the body breaks off. Android reports no error then, but hands over what came.
 */
export function withWholeAnswer(request: Fetch): Fetch {
  return async (url, init) => {
    const sentAt = Date.now();
    const response = await request(url, init);
    const text = await response.text().catch(() => Promise.reject(answerBrokeOff()));
    const json = parseJson(text);
    const isCutShort = text
      ? json === undefined && claimsJson(response)
      : Number(response.headers.get('content-length')) > 0;
    if (isCutShort) throw answerBrokeOff();
    // A captive portal answers with its page, and so does a gateway whose backend is away.
    const mayBeProxy = response.ok || response.status >= 500;
    if (mayBeProxy && text && json === undefined) throw notAnswered();
    noteBackendTime(response, sentAt);
    return Object.assign(response, { text: async () => text, json: async () => json ?? JSON.parse(text) });
  };
}
