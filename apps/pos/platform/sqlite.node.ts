import Sqlite from 'better-sqlite3';
import { type Database, openJournalled, type SqlSession, type SqlValue } from './database';
import { loadingProcess } from './testing/appProcess';

const { hardware, onKill, whileAlive } = loadingProcess();

// The driver binds every number as a float; on a tablet a whole number is an integer.
const bound = (params: readonly SqlValue[] = []) =>
  params.map((value) => (typeof value === 'number' && Number.isInteger(value) ? BigInt(value) : value));

function connect(name: string): SqlSession {
  const connection = new Sqlite(hardware.databasePath(name));
  connection.pragma('synchronous = OFF');
  onKill(() => connection.close());
  return {
    exec: (script) => whileAlive(() => void connection.exec(script)),
    run: (sql, params) =>
      whileAlive(() => {
        const { changes, lastInsertRowid } = connection.prepare(sql).run(bound(params));
        return { changes, lastInsertRowId: Number(lastInsertRowid) };
      }),
    all: <Row>(sql: string, params?: readonly SqlValue[]) =>
      whileAlive(() => connection.prepare(sql).all(bound(params)) as Row[]),
    first: <Row>(sql: string, params?: readonly SqlValue[]) =>
      whileAlive(() => (connection.prepare(sql).get(bound(params)) as Row | undefined) ?? null),
  };
}

export function openDatabase(name: string): Promise<Database> {
  return openJournalled(() => whileAlive(() => connect(name)));
}
