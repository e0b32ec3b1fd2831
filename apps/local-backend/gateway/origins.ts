import { isIP } from 'node:net';
import { createMiddleware } from 'hono/factory';
import { Refusal } from './refusal';

/** A page that this backend served. By a name other than localhost it could be any site that points its name here. */
function isOwnPage(origin: string, requestUrl: string): boolean {
  if (!URL.canParse(origin)) return false;
  const { host, hostname } = new URL(origin);
  return (
    host === new URL(requestUrl).host &&
    (hostname === 'localhost' || isIP(hostname.replace(/^\[|\]$/g, '')) > 0)
  );
}

/** Turns away every web page but the app's own. A tablet is no web page, and names no origin. */
export const onlyFromOrigins = (appOrigins: readonly string[]) =>
  createMiddleware(async (c, next) => {
    const origin = c.req.header('origin');
    if (origin !== undefined && !appOrigins.includes(origin) && !isOwnPage(origin, c.req.url)) {
      throw new Refusal(403, 'This web page may not use the local backend; name it with --origin.');
    }
    await next();
  });
