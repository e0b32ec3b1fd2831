/*
 * Speaks the channel protocol with one connected client. Incoming frames are handled strictly one
 * after another and add, renew or remove entries in the map of channels; outgoing changes are read
 * against that same map, whenever the delivering side calls `tell`. A channel keeps the claims of
 * its token, which decide whose access counts and when it ends.
 */
import type { WebSocket } from 'ws';
import { z } from 'zod';
import type { Auth } from '../auth/auth';
import type { Claims } from '../auth/caller';
import type { Catalogue } from '../database/catalogue';
import { parseJson } from '../jsonBody';
import { refusalOf } from '../refusal';
import { bindingSchema, type Change, changeTest } from './bindings';

const INVALID_FRAME = 1007;

const reference = z.string().nullable();
/**
 * A join is `["1","1","realtime:tabs","phx_join",{…}]`. Frames without a reference carry null in
 * its place.
 */
const frameSchema = z.tuple([reference, reference, z.string(), z.string(), z.unknown()]);
const tokenSchema = z.object({ access_token: z.string().nullish() });
const joinSchema = tokenSchema.extend({
  config: z.object({ postgres_changes: z.array(bindingSchema).default([]) }),
});

interface Channel {
  joinRef: string | null;
  claims: Claims;
  bindings: { id: number; wants(change: Change): boolean }[];
}

/** One client's socket with its channels. Frames are `[join_ref, ref, topic, event, payload]`. */
export function createWatcher(socket: WebSocket, auth: Auth, catalogue: Catalogue) {
  const channels = new Map<string, Channel>();
  // Counts across all channels of the socket, so a binding id is never used twice on it.
  let lastBindingId = 0;
  // Checking a token takes a moment, in which a leave must not overtake its join.
  let inTurn = Promise.resolve();

  const send = (...frame: z.infer<typeof frameSchema>) => socket.send(JSON.stringify(frame));

  function close(topic: string) {
    const channel = channels.get(topic);
    if (!channel) return;
    channels.delete(topic);
    send(channel.joinRef, channel.joinRef, topic, 'phx_close', {});
  }

  async function join(topic: string, joinRef: string | null, payload: unknown) {
    const { access_token: token, config } = joinSchema.parse(payload);
    const claims = await auth.verify(token ?? '');
    // The numbered bindings go back in the reply, which tells the client the ids that later
    // changes will name.
    const numbered = config.postgres_changes.map((binding) => ({ ...binding, id: ++lastBindingId }));
    // Throws for an unknown table or column before the channel is stored, so a refused join leaves
    // the map as it was.
    const bindings = numbered.map((binding) => ({ id: binding.id, wants: changeTest(catalogue, binding) }));
    channels.set(topic, { joinRef, claims, bindings });
    return { postgres_changes: numbered };
  }

  async function renewToken(topic: string, payload: unknown) {
    // A token that fails verification becomes null here and closes the channel below, rather than
    // leaving it on its old claims.
    const claims = await auth.verify(tokenSchema.parse(payload).access_token ?? '').catch(() => null);
    const channel = channels.get(topic);
    if (channel && claims) channel.claims = claims;
    else close(topic);
  }

  async function receive(text: string) {
    const frame = frameSchema.safeParse(parseJson(text));
    if (!frame.success) return socket.close(INVALID_FRAME);
    const [joinRef, ref, topic, event, payload] = frame.data;
    const reply = (status: 'ok' | 'error', response: object) =>
      send(joinRef, ref, topic, 'phx_reply', { status, response });
    try {
      // The await has to stay inside the try: without it a rejected join would escape the catch
      // and the client would get no error reply.
      if (event === 'phx_join') return reply('ok', await join(topic, joinRef, payload));
      if (event === 'access_token') await renewToken(topic, payload);
      if (event === 'phx_leave') channels.delete(topic);
      // Events not handled above are acknowledged as well. A leave is answered by this reply
      // alone, without `phx_close`.
      reply('ok', {});
    } catch (error) {
      reply('error', {
        reason: error instanceof z.ZodError ? 'Malformed message.' : refusalOf(error).message,
      });
    }
  }

  socket.on('message', (data) => {
    // The chain makes a renewal or leave wait until the join before it has stored its channel.
    inTurn = inTurn.then(() => receive(String(data)));
  });

  return {
    userIds: () => [...channels.values()].map((channel) => channel.claims.sub),

    tell(change: Change, maySee: (userId: string) => boolean) {
      // `close` may delete the current entry during this loop, which a Map allows without skipping
      // the others.
      for (const [topic, { claims, bindings }] of channels) {
        const ids = bindings.filter((binding) => binding.wants(change)).map((binding) => binding.id);
        if (ids.length === 0 || !maySee(claims.sub)) continue;
        // `exp` counts seconds and `Date.now()` milliseconds. There is no timer: an expired
        // channel closes at the first change it would otherwise have been sent.
        if (claims.exp * 1000 <= Date.now()) close(topic);
        else send(null, null, topic, 'postgres_changes', { ids, data: payloadOf(change) });
      }
    },
  };
}

function payloadOf(change: Change) {
  return {
    schema: 'public',
    table: change.table_name,
    type: change.type,
    commit_timestamp: change.made_at,
    // The client converts the values of the columns listed here; these are JSON already.
    columns: [],
    record: change.record ?? {},
    old_record: change.old_record ?? {},
    errors: null,
  };
}

export type Watcher = ReturnType<typeof createWatcher>;
