import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { StartRefusal } from './refusal';

/** An `in.(…)` filter of a few thousand ids is far longer than Node allows by default. */
const MAX_HEADER_BYTES = 1024 * 1024;
/** Longer than clients keep an idle connection, so that none is closed just as it is used again. */
const KEEP_ALIVE_MS = 10 * 60_000;

/** Takes the port. Whoever calls this adds the listeners. */
export async function listen(host: string, port: number) {
  const server = createServer({ maxHeaderSize: MAX_HEADER_BYTES, keepAliveTimeout: KEEP_ALIVE_MS });
  await once(server.listen(port, host), 'listening').catch((error: NodeJS.ErrnoException) => {
    throw new StartRefusal(
      error.code === 'EADDRINUSE'
        ? `Port ${port} is already in use; stop what is using it, or choose another with --port.`
        : `The local backend cannot listen on ${host}, port ${port} (${error.code}).`,
    );
  });
  const reachableHost = host === '0.0.0.0' || host === '::' ? '127.0.0.1' : host;
  const hostInUrl = reachableHost.includes(':') ? `[${reachableHost}]` : reachableHost;
  return { server, url: `http://${hostInUrl}:${(server.address() as AddressInfo).port}` };
}
