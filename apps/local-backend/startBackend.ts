/*
 * Starts the whole backend on one HTTP server and hands it back with a `close` function. The port
 * is taken first and answers 503 while the data, sign-in and realtime parts are opened in turn,
 * each building on the one before. Only then are the real routes swapped in. Every step registers
 * how to undo itself, and those releases run in reverse order, both on `close` and when a start
 * fails halfway.
 */
import type { RequestListener } from 'node:http';
import { getRequestListener } from '@hono/node-server';
import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { webApi } from './api/webApi';
import { type Backend, DEFAULT_PUBLIC_KEY } from './backend';
import { controlRoutes } from './control/controlRoutes';
import { createOutbox, type OutboxMessage } from './control/outbox';
import { createAuth } from './gateway/auth/auth';
import { authRoutes } from './gateway/auth/authRoutes';
import { listen } from './gateway/httpServer';
import { onlyFromOrigins } from './gateway/origins';
import { createRealtime } from './gateway/realtime/realtime';
import { refusalOf } from './gateway/refusal';
import { restRoutes } from './gateway/rest/restRoutes';
import { webBuildRoutes } from './gateway/webBuild';
import { type DataOptions, type OnClose, openData } from './openData';

/**
 * 20,971,520 bytes; a larger body is answered with 413.
 */
const MAX_BODY_BYTES = 20 * 1024 * 1024;

export interface BackendOptions extends DataOptions {
  host?: string;
  /** Any free one unless given. */
  port?: number;
  publicKey?: string;
  /** The app's browser build, to serve beside the backend. */
  webFolder?: string;
  /** Where the app is served from, when not from here. */
  appOrigins?: string[];
  /** The answers are dated, which would contradict the clocks of restaurants that have their own, as in tests. */
  datesAnswers?: boolean;
  onMessage?(message: OutboxMessage): void;
}

/**
 * Hono runs handlers in the order they are added, so the origin check, CORS and size limit must
 * stay above the routes. The web build comes last, which lets the API routes answer a path first.
 */
function allRoutes(backend: Backend, { webFolder, appOrigins = [] }: BackendOptions) {
  const app = new Hono()
    .onError((error, c) => {
      const { status, message } = refusalOf(error);
      return c.json({ error: message }, status);
    })
    .notFound((c) => c.json({ error: 'Not found.' }, 404))
    .use(onlyFromOrigins(appOrigins))
    .use(cors({ origin: (allowed) => allowed, maxAge: 600 }))
    .use(bodyLimit({ maxSize: MAX_BODY_BYTES, onError: (c) => c.json({ error: 'This is too large.' }, 413) }))
    .route('/rest/v1', restRoutes(backend.db, backend.auth))
    .route('/auth/v1', authRoutes(backend.db, backend.auth))
    .route('/control', controlRoutes(backend))
    .route('/', backend.storage.routes)
    .route('/', webApi(backend));
  return webFolder ? app.route('/', webBuildRoutes(webFolder)) : app;
}

async function open(options: BackendOptions, onClose: OnClose): Promise<Backend> {
  // The port comes first: a start that cannot have it must not have reset anything.
  const { server, url } = await listen(options.host ?? '127.0.0.1', options.port ?? 0);
  // Registered before the data is opened, so the port is freed even if that fails. After a full
  // start it runs last, on a server already closed, which does not throw without a callback.
  onClose(() => server.close().closeAllConnections());
  let answer: RequestListener = (_request, response) => response.writeHead(503).end();
  server.on('request', (request, response) => {
    // Node adds a Date header by default, so leaving the option out turns it off.
    response.sendDate = options.datesAnswers ?? false;
    answer(request, response);
  });

  const { db, storage } = await openData(options, onClose);
  const auth = await createAuth(db, options.publicKey ?? DEFAULT_PUBLIC_KEY);
  const realtime = await createRealtime(db, auth);
  onClose(realtime.close);

  const backend = { url, db, auth, storage, outbox: createOutbox(options.onMessage) };
  // The listener above reads `answer` anew for each request, so this assignment alone ends the 503
  // answers.
  answer = getRequestListener(allRoutes(backend, options).fetch);
  server.on('upgrade', realtime.upgrade);
  // Stop taking requests before the database goes.
  onClose(() => server.close().closeAllConnections());
  return backend;
}

export async function startBackend(options: BackendOptions) {
  const releases: (() => unknown)[] = [];
  async function close() {
    // `splice(0)` empties the list before anything is released, so a second `close` finds nothing
    // to do again.
    for (const release of releases.splice(0).reverse()) await release();
  }
  try {
    return { ...(await open(options, (release) => releases.push(release))), close };
  } catch (error) {
    // Whatever had opened is released before the caller sees the original error.
    await close();
    throw error;
  }
}
