import type { Fetch } from '../network';

/** The same answers, dated as if the device's clock were behind the backend's by so much. */
export function datedAnswers(request: Fetch, behindMs: () => number): Fetch {
  return async (url, init) => {
    const answer = await request(url, init);
    const date = new Date(Date.now() + behindMs()).toUTCString();
    const headers = { date, 'content-type': answer.headers.get('content-type') ?? '' };
    return new Response((await answer.text()) || null, { status: answer.status, headers });
  };
}
