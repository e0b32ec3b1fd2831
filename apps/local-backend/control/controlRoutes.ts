/*
 * Runs a control by the name in the path, with the request's JSON body as its input, for callers
 * on this computer.
 */
import { getConnInfo } from '@hono/node-server/conninfo';
import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { jsonBody } from '../gateway/jsonBody';
import { Refusal } from '../gateway/refusal';
import { controls } from './controls';

/**
 * Brackets are allowed because a URL's hostname keeps them around ::1, while a socket address has
 * none.
 */
const LOOPBACK = /^(localhost|(::ffff:)?127(\.\d+){3}|::1|\[::1\])$/;

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).hostname : '');

/** A foreign page in this computer's browser also calls from loopback, but its origin or host gives it away. */
function isFromThisComputer(c: Context) {
  // Without an origin header, as from a command-line tool, the request's own address is tested
  // twice.
  const hosts = [
    getConnInfo(c).remote.address,
    hostOf(c.req.url),
    hostOf(c.req.header('origin') ?? c.req.url),
  ];
  return hosts.every((host) => LOOPBACK.test(host ?? ''));
}

export function controlRoutes(backend: Backend) {
  // A map finds just the listed names, not inherited ones such as constructor.
  const byName = new Map(Object.entries(controls));
  return new Hono().post('/:name', async (c) => {
    if (!isFromThisComputer(c))
      throw new Refusal(403, 'Controls work only on the computer that runs the backend.');
    const run = byName.get(c.req.param('name'));
    if (!run) throw new Refusal(404, `There is no control named ${c.req.param('name')}.`);
    // Undefined has no JSON form, so a control without a result answers null.
    return Response.json((await run(await jsonBody(c), backend)) ?? null);
  });
}
