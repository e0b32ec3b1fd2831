import { existsSync } from 'node:fs';
import { access, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { PGlite, type PGliteOptions, type Transaction } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { type Connection, columnParsers, type Driver } from './driver';
import { installSchema, type Schema } from './schema';

async function boot(options: PGliteOptions = {}) {
  const pglite = await PGlite.create({ ...options, extensions: { pgcrypto }, parsers: columnParsers });
  await pglite.exec(`set timezone = 'UTC'; set search_path = public`);
  return pglite;
}

function connectionOf(target: PGlite | Transaction): Connection {
  return {
    query: async <Result>(text: string, params?: unknown[]) =>
      (await target.query<Result>(text, params)).rows,
    script: async (text) => void (await target.exec(text)),
  };
}

function driverOf(pglite: PGlite): Driver {
  return {
    ...connectionOf(pglite),
    transaction: (work) => pglite.transaction((transaction) => work(connectionOf(transaction))),
    listen: async (channel, onNotice) => void (await pglite.listen(channel, onNotice)),
    async close() {
      // Takes its turn behind whatever is still running.
      await pglite.query('select');
      await pglite.close();
    },
  };
}

const DAY_MS = 24 * 3_600_000;

/**
 * Now and every day, as a server does by itself. Without it deleted rows stay in the way, and a query for one table's
 * tickets reads the orders of years.
 */
async function keepTidy(driver: Driver) {
  // A small sample is enough, and keeps everybody waiting for half a second.
  await driver.script('set default_statistics_target = 10');
  // Whoever needs a damaged table hears of it. The others can be used.
  await driver.script('vacuum analyze').catch(() => {});
  void setTimeout(DAY_MS, driver, { ref: false }).then(keepTidy);
}

export async function openFolderDriver(folder: string): Promise<Driver> {
  if (!existsSync(folder)) {
    // Made aside, so that an interrupted first start leaves no half-made database behind.
    const draft = `${folder}.new`;
    await rm(draft, { recursive: true, force: true });
    await (await boot({ dataDir: draft })).close();
    await rename(draft, folder);
  }
  // Without this file the folder would be taken for an empty one, and written over.
  await access(join(folder, 'PG_VERSION'));
  const driver = driverOf(await boot({ dataDir: folder }));
  await keepTidy(driver);
  return driver;
}

async function saveImage(pglite: PGlite, folder: string, name: string) {
  await mkdir(folder, { recursive: true });
  const stale = (await readdir(folder)).filter((file) => !file.startsWith(name));
  await Promise.all(stale.map((file) => rm(join(folder, file), { force: true })));
  // Several workers may be writing the same image.
  const draft = join(folder, `${name}.${process.pid}`);
  const image = await pglite.dumpDataDir('none');
  await writeFile(draft, Buffer.from(await image.arrayBuffer()));
  await rename(draft, join(folder, name));
}

/** Starts from a saved image of the empty schema where there is one, which is several times quicker. */
export async function openMemoryDriver(schema: Schema, imageFolder: string): Promise<Driver> {
  const name = `${schema.hash}.tar`;
  const image = await readFile(join(imageFolder, name)).catch(() => null);
  if (image) return driverOf(await boot({ loadDataDir: new Blob([image]) }));

  const pglite = await boot();
  await installSchema(driverOf(pglite), schema);
  await pglite.exec('checkpoint');
  await saveImage(pglite, imageFolder, name).catch((error) =>
    console.warn('Database image not saved:', error),
  );
  return driverOf(pglite);
}
