/*
 * Reads the SQL files that define the database and installs them, recording their hash beside the
 * data. On a later start the same hash means nothing to do, another means refusal, and none means
 * an empty database to load.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { StartRefusal } from '../refusal';
import type { Connection, Driver } from './driver';

interface SqlFile {
  name: string;
  text: string;
}

export interface Schema {
  files: SqlFile[];
  hash: string;
}

/** Every SQL file under the folder, in name order. */
export function readSchema(folder: string): Schema {
  // Names sort as text, and that is the loading order: `10.sql` comes before `2.sql`.
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.sql'))
    .sort()
    .map((name) => ({ name, text: readFileSync(join(folder, name), 'utf8') }));
  // Only the texts count, so renaming a file without changing the order keeps the hash.
  const hash = createHash('sha256').update(files.map((file) => file.text).join('\0'));
  return { files, hash: hash.digest('hex').slice(0, 16) };
}

async function installedHash(connection: Connection) {
  // `to_regclass` answers null for a table that does not exist, where selecting from it would
  // fail.
  const [settings] = await connection.query(`select to_regclass('gateway.settings')::text as name`);
  if (!settings?.name) return null;
  const [row] = await connection.query(`select value from gateway.settings where name = 'schema_hash'`);
  return row?.value;
}

async function load(connection: Connection, { name, text }: SqlFile) {
  try {
    await connection.script(text);
  } catch (error) {
    const { message, position } = error as Error & { position?: string };
    const line = position ? `:${text.slice(0, Number(position)).split('\n').length}` : '';
    throw new StartRefusal(`sql/${name}${line} could not be loaded: ${message}`);
  }
}

/** Loads the SQL into an empty database, all or nothing. Data made by other SQL is left as it is. */
export async function installSchema(driver: Driver, schema: Schema) {
  const installed = await installedHash(driver);
  if (installed === schema.hash) return;
  if (installed !== null) {
    throw new StartRefusal(
      'The SQL has changed since this data was made; run `npm start -- --reset` to delete the data and start afresh.',
    );
  }
  await driver.transaction(async (connection) => {
    for (const file of schema.files) await load(connection, file);
    // Written in the same transaction as the files, so a stored hash means that all of them
    // loaded.
    await connection.query(`insert into gateway.settings values ('schema_hash', $1)`, [schema.hash]);
  });
}

/** Empties a server's database, but only one that this backend set up. */
export async function dropSchema(driver: Driver) {
  if ((await installedHash(driver)) === null) return;
  await driver.script('drop schema public, private, auth, gateway, extensions cascade; create schema public');
}
