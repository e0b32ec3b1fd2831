import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Context } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { Refusal } from './refusal';

const invalidPath = () => new Refusal(400, 'This path is not valid.');

/** The file that a slash-separated path names. No path leads out of the folder. */
export function fileWithin(folder: string, path: string): string {
  const segments = path.split('/');
  if (segments.some((segment) => /^\.{0,2}$|[\\\0]/.test(segment))) throw invalidPath();
  return join(folder, ...segments);
}

/** The request's path behind the prefix, decoded exactly once. */
export function pathBehind(c: Context, prefix: string): string {
  try {
    return decodeURIComponent(new URL(c.req.url).pathname.slice(prefix.length));
  } catch {
    throw invalidPath();
  }
}

/** Answers with the file, or that the client's copy is still good. Clients ask each time unless told otherwise. */
export async function sendFile(c: Context, file: string, caching = 'no-cache') {
  const found = await stat(file).catch(() => null);
  if (!found?.isFile()) throw new Refusal(404, 'Not found.');
  const headers = { ETag: `"${found.size}-${found.mtimeMs}"`, 'Cache-Control': caching };
  if (c.req.header('if-none-match') === headers.ETag) return c.body(null, 304, headers);
  const type = getMimeType(file) ?? 'application/octet-stream';
  return c.body(await readFile(file), 200, { ...headers, 'Content-Type': type });
}
