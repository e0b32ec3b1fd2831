/*
 * Opens the named expo-sqlite database on a connection of its own and wraps it as a SqlSession,
 * whose calls copy any parameters into a fresh array.
 */
import { openDatabaseAsync } from 'expo-sqlite';
import type { SqlSession } from './database';

export async function connectSqlite(name: string): Promise<SqlSession> {
  const connection = await openDatabaseAsync(name, { useNewConnection: true });
  return {
    exec: (script) => connection.execAsync(script),
    run: (sql, params = []) => connection.runAsync(sql, [...params]),
    all: (sql, params = []) => connection.getAllAsync(sql, [...params]),
    first: (sql, params = []) => connection.getFirstAsync(sql, [...params]),
  };
}
