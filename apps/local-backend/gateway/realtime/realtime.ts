/*
 * Carries row changes from the database to the sockets that watch them. A notification on
 * `gateway_changes` only signals that there is something to fetch; a delivery round then takes the
 * stored changes, asks which tenants the watching accounts belong to, and hands each change to the
 * watchers. Rounds are chained on one promise, so they never overlap and changes keep their order.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Auth } from '../auth/auth';
import type { Database } from '../database/database';
import type { Change } from './bindings';
import { createWatcher, type Watcher } from './watcher';

const MAX_FRAME_BYTES = 256 * 1024;
/**
 * Removes and reads in one statement. The outer select is there for the order, which `returning`
 * does not promise.
 */
const TAKE_CHANGES =
  'with taken as (delete from gateway.changes returning *) select * from taken order by id';
const TENANTS = 'select id, to_json(gateway.tenants_of(id)) as tenants from unnest($1::uuid[]) as id';

export async function createRealtime(db: Database, auth: Auth) {
  const server = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME_BYTES });
  const watchers = new Set<Watcher>();
  let delivering = Promise.resolve();
  let isDue = false;
  let isClosed = false;

  async function deliver() {
    // Cleared before the query, so that a notification arriving while it runs queues another round
    // instead of being lost.
    isDue = false;
    if (isClosed) return;
    const changes = await db.sql<Change>(TAKE_CHANGES);
    const userIds = [...new Set([...watchers].flatMap((watcher) => watcher.userIds()))];
    // Checked after taking, so the table is emptied even when nobody watches.
    if (changes.length === 0 || userIds.length === 0) return;
    // Asked afresh each time, so that an account that loses a tenant stops hearing of it at once.
    const rows = await db.sql<{ id: string; tenants: string[] }>(TENANTS, [userIds]);
    const tenantsOf = new Map(rows.map(({ id, tenants }) => [id, new Set(tenants)]));
    for (const change of changes) {
      const maySee = (userId: string) => tenantsOf.get(userId)?.has(change.tenant_id) ?? false;
      for (const watcher of watchers) watcher.tell(change, maySee);
    }
  }

  // Rows left from before this start have no watcher to go to.
  await db.sql('delete from gateway.changes');
  await db.listen('gateway_changes', () => {
    // A round that has not begun will take this change too, so a burst of notifications costs few
    // rounds.
    if (isDue) return;
    isDue = true;
    delivering = delivering
      .then(deliver)
      .catch((error) => console.error('Changes were not delivered:', error));
  });

  return {
    upgrade(request: IncomingMessage, stream: Duplex, head: Buffer) {
      const [path, query] = (request.url ?? '').split('?');
      if (path !== '/realtime/v1/websocket' || !auth.isPublicKey(new URLSearchParams(query).get('apikey'))) {
        stream.on('error', () => stream.destroy());
        stream.end('HTTP/1.1 401 Unauthorized\r\nConnection: close\r\n\r\n');
        return;
      }
      server.handleUpgrade(request, stream, head, (socket) => {
        const watcher = createWatcher(socket, auth, db.catalogue);
        watchers.add(watcher);
        socket.on('close', () => watchers.delete(watcher));
        socket.on('error', () => socket.terminate());
      });
    },

    async close() {
      isClosed = true;
      for (const socket of server.clients) socket.terminate();
      // A round under way still uses the database; rounds that start later see `isClosed` and
      // return.
      await delivering;
    },
  };
}
