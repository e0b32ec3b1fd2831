import { createSerialQueue, type SerialQueue } from '@/lib/serialQueue';

export type SqlValue = string | number | null;

export interface SqlSession {
  /** Several statements, without parameters. */
  exec(script: string): Promise<void>;
  run(sql: string, params?: readonly SqlValue[]): Promise<{ changes: number; lastInsertRowId: number }>;
  all<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]>;
  first<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row | null>;
}

/** Writes and transactions run one at a time, in call order. Reads never see half a transaction. */
export interface Database extends SqlSession {
  /** All or nothing. Inside, use only the given session: the database itself waits for the work to end. */
  exclusive<Result>(work: (transaction: SqlSession) => Promise<Result>): Promise<Result>;
}

async function inExclusiveTransaction<Result>(
  session: SqlSession,
  work: (transaction: SqlSession) => Promise<Result>,
): Promise<Result> {
  await session.exec('BEGIN EXCLUSIVE');
  try {
    const result = await work(session);
    await session.exec('COMMIT');
    return result;
  } catch (error) {
    // SQLite has already rolled back after some failures; the first error is the one to report.
    await session.exec('ROLLBACK').catch(() => undefined);
    throw error;
  }
}

/** One for each connection. */
const queues = new Set<SerialQueue>();

/** Runs work while no database is in use. */
export const whileDatabasesRest = <Result>(work: () => Promise<Result>): Promise<Result> =>
  [...queues].reduce((next, inTurn) => () => inTurn(next), work)();

/** Without a reader of its own, reads wait in line with the writes. */
export function databaseOver(writer: SqlSession, reader = writer): Database {
  const inTurn = createSerialQueue();
  // In turn as well: while one read is open, its connection shows every other the state that it began with.
  const readInTurn = reader === writer ? inTurn : createSerialQueue();
  queues.add(inTurn).add(readInTurn);
  return {
    exec: (script) => inTurn(() => writer.exec(script)),
    run: (sql, params) => inTurn(() => writer.run(sql, params)),
    all: (sql, params) => readInTurn(() => reader.all(sql, params)),
    first: (sql, params) => readInTurn(() => reader.first(sql, params)),
    exclusive: (work) => inTurn(() => inExclusiveTransaction(writer, work)),
  };
}

/** The write-ahead journal lets a second connection read while a transaction is open. */
export async function openJournalled(connect: () => Promise<SqlSession>): Promise<Database> {
  const writer = await connect();
  await writer.exec('PRAGMA busy_timeout = 5000; PRAGMA journal_mode = WAL');
  const reader = await connect();
  await reader.exec('PRAGMA busy_timeout = 5000');
  return databaseOver(writer, reader);
}
