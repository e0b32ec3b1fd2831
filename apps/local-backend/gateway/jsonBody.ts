import type { Context } from 'hono';
import { Refusal } from './refusal';

/** Far beyond any real record, and far below what would overflow the database's stack. */
const MAX_DEPTH = 100;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Told from the text: to parse millions of brackets alone keeps everybody else waiting for seconds. */
function isTooDeep(text: string): boolean {
  let depth = 0;
  let quoted = false;
  for (let at = 0; at < text.length && depth <= MAX_DEPTH; at++) {
    const character = text.charAt(at);
    if (character === '"') quoted = !quoted;
    else if (quoted) at += character === '\\' ? 1 : 0;
    else if ('[{'.includes(character)) depth++;
    else if (']}'.includes(character)) depth--;
  }
  return depth > MAX_DEPTH;
}

/** Undefined for text that is not JSON, or is nested beyond reason. */
export function parseJson(text: string): unknown {
  if (isTooDeep(text)) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The request's body, which must be a JSON object or empty. */
export async function jsonBody(c: Context): Promise<Record<string, unknown>> {
  const body = parseJson((await c.req.text()) || '{}');
  if (!isRecord(body)) throw new Refusal(400, 'The request body must be a JSON object.', 'PGRST102');
  return body;
}
