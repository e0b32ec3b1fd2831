import { isRecord } from '@/lib/json';
import { getSupabaseClient } from './client';

interface Answer {
  data: unknown;
  error: { message: string; code?: string } | null;
  status?: number;
}

const SIGNED_OUT = 'This device’s session has ended. Sign in again.';

interface Abortable {
  abortSignal(signal: AbortSignal): unknown;
}

/** The data of a table read or function call, or a thrown error for staff with the backend's code, status and reason. */
export async function answerOf(request: PromiseLike<Answer>, signal?: AbortSignal): Promise<unknown> {
  // Every query can be aborted, though the client's types forget so once it is narrowed to one row.
  if (signal) (request as Partial<Abortable>).abortSignal?.(signal);
  const { data, error, status } = await request;
  if (!error) return data;
  // The client puts the name of a thrown error before its message.
  const message = error.code ? error.message : error.message.replace(/^\w*Error: /, '');
  // The token has been renewed in vain, and "JWT expired" tells staff nothing.
  const told = status === 401 ? SIGNED_OUT : message;
  throw Object.assign(new Error(told), { code: error.code, status, reason: message });
}

/** The code of a refusal ("P0001", "PGRST202"). A request that got no answer has none. */
export function backendErrorCode(error: unknown): string | null {
  return isRecord(error) && typeof error.code === 'string' && error.code ? error.code : null;
}

/** The backend has said no, so the request did nothing. A 401 judges only the session, and a 500 says nothing. */
export function isRefusal(error: unknown): boolean {
  const status = isRecord(error) && error.status;
  return Boolean(backendErrorCode(error)) && typeof status === 'number' && status < 500 && status !== 401;
}

export function callRpc(
  name: string,
  params: object = {},
  signal?: AbortSignal,
  headers: Record<string, string> = {},
): Promise<unknown> {
  const request = getSupabaseClient().rpc(name, params);
  for (const [header, value] of Object.entries(headers)) request.setHeader(header, value);
  return answerOf(request, signal);
}

/** For `catch` after a call that the backend may refuse. The answer is then false. */
export const unlessRefused = (error: unknown): false | Promise<never> =>
  isRefusal(error) ? false : Promise.reject(error);

/** A function that returns a set answers with a list, even of one row. */
export function firstRow(data: unknown): unknown {
  return (Array.isArray(data) ? data[0] : data) ?? null;
}

/** The address of a file in a public bucket. */
export function publicObjectUrl(bucket: string, path: string): string {
  return getSupabaseClient().storage.from(bucket).getPublicUrl(path).data.publicUrl;
}
