import type { Context } from 'hono';
import { Refusal } from './refusal';

/** Far beyond any real record, and far below what would overflow the database's stack. */
const MAX_DEPTH = 100;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function isTooDeep(value: unknown, depth = 0): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return depth > MAX_DEPTH || Object.values(value).some((inner) => isTooDeep(inner, depth + 1));
}

/** Undefined for text that is not JSON, or is nested beyond reason. */
export function parseJson(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text);
    return isTooDeep(value) ? undefined : value;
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
