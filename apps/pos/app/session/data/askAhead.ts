import { callRpc } from '@/app/backend/rpc';

/** By the question. Each serves the first call for it. */
const answers = new Map<string, Promise<unknown>>();

const keyOf = (name: string, params: object) => `${name} ${JSON.stringify(params)}`;

/** Asks what is about to be needed, while something else is still awaited. */
export function askAhead(name: string, params: object): void {
  const key = keyOf(name, params);
  if (answers.has(key)) return;
  const answer = callRpc(name, params);
  answer.catch(() => undefined);
  answers.set(key, answer);
}

export function ask(name: string, params: object, signal?: AbortSignal): Promise<unknown> {
  const key = keyOf(name, params);
  const early = answers.get(key);
  answers.delete(key);
  const askNow = () => callRpc(name, params, signal);
  return early ? early.catch(askNow) : askNow();
}

/** What nobody has called for would be old news later. */
export const forgetAnswers = () => answers.clear();
