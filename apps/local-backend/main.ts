/*
 * Turns the command line and the environment into options, starts the backend with them, then
 * prints where it runs and how to sign in. A database without restaurants gets the demo data
 * before the address is shown. Errors travel up to the bottom of the script, where a StartRefusal
 * is printed as its bare message and anything else whole, both with exit code 1.
 */
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { StartRefusal } from './gateway/refusal';
import { seedDemo, signInHelp } from './seed/demo';
import { type BackendOptions, startBackend } from './startBackend';

const FLAGS = {
  port: { type: 'string', default: '4600' },
  host: { type: 'string' },
  data: { type: 'string', default: join(import.meta.dirname, '../../.data') },
  memory: { type: 'boolean' },
  reset: { type: 'boolean' },
  web: { type: 'string' },
  origin: { type: 'string', multiple: true },
} as const;

function readFlags() {
  try {
    return parseArgs({ options: FLAGS }).values;
  } catch (error) {
    throw new StartRefusal(
      `${(error as Error).message}; the options are --${Object.keys(FLAGS).join(', --')}.`,
    );
  }
}

function readOptions(): BackendOptions {
  const flags = readFlags();
  const port = Number(flags.port);
  // The text is tested as well as the number, because Number turns an empty string into 0 and
  // '1e3' into 1000. '4600' passes, '-1' fails the pattern and '70000' the limit.
  if (!/^\d+$/.test(flags.port) || port > 65_535)
    throw new StartRefusal('--port takes a number up to 65535.');
  return {
    port,
    host: flags.host,
    dataFolder: flags.memory ? undefined : resolve(flags.data),
    reset: flags.reset,
    webFolder: flags.web && resolve(flags.web),
    appOrigins: flags.origin,
    databaseUrl: process.env.DATABASE_URL || undefined,
    publicKey: process.env.KORVEL_PUBLIC_KEY || undefined,
    datesAnswers: true,
    onMessage: ({ to, text }) => console.log(`To ${to}: ${text}`),
  };
}

async function startWithDemo(options: BackendOptions) {
  const { dataFolder, databaseUrl, reset } = options;
  // Worked out before the start, which may create the folder and so hide whether it was there
  // already.
  const opensOldFolder = dataFolder && existsSync(dataFolder) && !databaseUrl && !reset;
  try {
    const backend = await startBackend(options);
    const isEmpty = await backend.db.sql.value('select not exists (select from restaurants)');
    // One transaction holds the rows, so a seed that fails halfway leaves no restaurant behind and
    // the next start seeds again.
    if (isEmpty) await backend.db.transaction((sql) => seedDemo(sql, backend.storage));
    return backend;
  } catch (error) {
    if (error instanceof StartRefusal || !opensOldFolder) throw error;
    throw new StartRefusal(
      `The data in ${dataFolder} cannot be opened. Is its disk full? Otherwise run \`npm start -- --reset\` to delete it and start afresh.`,
    );
  }
}

try {
  const options = readOptions();
  const backend = await startWithDemo(options);

  for (const signal of ['SIGINT', 'SIGTERM']) {
    // The handler is gone after its first signal, so a second Ctrl+C ends a close that hangs.
    process.once(signal, () => void backend.close().finally(() => process.exit(0)));
  }
  console.log(`\n${options.webFolder ? 'Korvel' : 'The local backend'} is running at ${backend.url}\n`);
  console.log(`${signInHelp()}\n`);
} catch (error) {
  console.error(error instanceof StartRefusal ? error.message : error);
  process.exit(1);
}
