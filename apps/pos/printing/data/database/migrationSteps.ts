import type { SqlSession } from '@/platform/database';

export async function hasColumn(session: SqlSession, table: string, column: string): Promise<boolean> {
  return (await session.first('SELECT 1 FROM pragma_table_info(?) WHERE name = ?', [table, column])) !== null;
}

export async function addTextColumn(session: SqlSession, table: string, column: string): Promise<void> {
  if (!(await hasColumn(session, table, column)))
    await session.exec(`ALTER TABLE ${table} ADD COLUMN ${column} TEXT`);
}

/** Call it inside a transaction, so that the script and its record stand or fall together. */
export async function migrateOnce(transaction: SqlSession, name: string, script: string): Promise<void> {
  const { changes } = await transaction.run('INSERT OR IGNORE INTO print_migrations (name) VALUES (?)', [
    name,
  ]);
  if (changes > 0) await transaction.exec(script);
}
