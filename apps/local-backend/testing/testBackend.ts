import { fork } from 'node:child_process';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import type { Sql } from '../gateway/database/sql';
import type { ProcessOptions, SqlAnswer, SqlMethod } from './backendProcess';

export interface TestBackend {
  url: string;
  /** Runs with every right, one statement at a time. */
  sql: Sql;
  control<Answer = unknown>(name: string, input?: object): Promise<Answer>;
}

/** The JSON of a good answer. Any other fails with its `{error}` sentence and its `status`. */
export async function answerOf<Answer>(request: Promise<Response>): Promise<Answer> {
  const response = await request;
  const body = await response.json();
  if (!response.ok) throw Object.assign(new Error(body.error), { status: response.status });
  return body;
}

/** A process of its own keeps the backend clear of a test's fake clock, globals and event loop. */
export async function startBackendProcess(options: ProcessOptions = {}) {
  const child = fork(join(import.meta.dirname, 'backendProcess.ts'), [JSON.stringify(options)], {
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  });
  let errorOutput = '';
  child.stderr?.on('data', (chunk) => {
    errorOutput += chunk;
    process.stderr.write(chunk);
  });
  const ended = new Promise<never>((_resolve, reject) => {
    child.once('close', () => reject(new Error(`The test backend ended.\n${errorOutput}`)));
  });
  const started = new Promise<{ url: string }>((resolve) => child.once('message', resolve));
  const { url } = await Promise.race([started, ended]);

  const waiting = new Map<number, (answer: SqlAnswer) => void>();
  let lastId = 0;
  child.on('message', (answer: SqlAnswer) => waiting.get(answer.id)?.(answer));
  // The backend holds its parent open only while that waits for an answer.
  child.unref();
  child.channel?.unref();
  (child.stderr as Socket).unref();

  const remote =
    (method: SqlMethod) =>
    async (...args: unknown[]) => {
      const id = ++lastId;
      const answered = new Promise<SqlAnswer>((resolve) => waiting.set(id, resolve));
      child.channel?.ref();
      child.send({ id, method, args: args.filter((arg) => arg !== undefined) });
      const { result, error } = await Promise.race([answered, ended]);
      waiting.delete(id);
      if (waiting.size === 0) child.channel?.unref();
      if (error) throw Object.assign(new Error(error.message), { code: error.code });
      return result;
    };

  const backend: TestBackend = {
    url,
    sql: Object.assign(remote('query'), {
      value: remote('value'),
      insert: remote('insert'),
      call: remote('call'),
    }) as Sql,
    control: (name, input = {}) =>
      answerOf(fetch(`${url}/control/${name}`, { method: 'POST', body: JSON.stringify(input) })),
  };
  return {
    ...backend,
    /** As a power cut would: nothing is finished or flushed. */
    async kill() {
      child.kill('SIGKILL');
      await ended.catch(() => undefined);
    },
  };
}

// Kept outside the module, which a test device loads anew for every start of the app.
const slot = globalThis as { korvelTestBackend?: Promise<TestBackend> };

/** This worker's backend, started on first use and gone with the worker. */
export function testBackend(): Promise<TestBackend> {
  slot.korvelTestBackend ??= startBackendProcess();
  return slot.korvelTestBackend;
}
