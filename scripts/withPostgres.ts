// Runs a command with `DATABASE_URL` naming a PostgreSQL server of its own, which is gone afterwards.
import { execFileSync } from 'node:child_process';
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fail, run } from './lib/run.mjs';

const DEBIAN_SERVERS = '/usr/lib/postgresql';

/** Debian keeps the server's programs off the path. */
function programPath(name: string) {
  const versions = existsSync(DEBIAN_SERVERS) ? readdirSync(DEBIAN_SERVERS) : [];
  const newestFirst = versions.sort((a, b) => Number(b) - Number(a));
  return newestFirst.map((version) => join(DEBIAN_SERVERS, version, 'bin', name)).find(existsSync) ?? name;
}

/** PostgreSQL refuses to run as root. */
function unprivilegedUser() {
  if (process.getuid?.() !== 0) return undefined;
  const idOf = (flag: string) => Number(execFileSync('id', [flag, 'nobody'], { encoding: 'utf8' }));
  return { uid: idOf('-u'), gid: idOf('-g') };
}

async function withPostgres(command: string[], folder: string) {
  const user = unprivilegedUser();
  if (user) chownSync(folder, user.uid, user.gid);
  const server = (program: string, ...args: string[]) =>
    execFileSync(programPath(program), ['-D', join(folder, 'data'), ...args], {
      ...user,
      cwd: folder,
      stdio: 'pipe',
    });

  server('initdb', '--username=postgres', '--auth=trust', '--encoding=UTF8', '--no-locale', '--no-sync');
  // Only a socket in the private folder: no port to collide on, and no way in for other users.
  const settings = `-k '${folder}' -c listen_addresses='' -c fsync=off -c max_connections=200`;
  server('pg_ctl', 'start', '--wait', '--log', join(folder, 'log'), '--options', settings);
  try {
    const url = `postgresql://postgres@localhost/postgres?host=${encodeURIComponent(folder)}`;
    await run(command, { env: { DATABASE_URL: url } });
  } finally {
    server('pg_ctl', 'stop', '--wait', '--mode=fast');
  }
}

const command = process.argv.slice(2);
if (command.length === 0) fail('Usage: tsx scripts/withPostgres.ts <command> [arguments]');

// Ctrl+C ends the command; this script stays to stop the server.
process.on('SIGINT', () => {});
const folder = mkdtempSync(join(tmpdir(), 'korvel-postgres-'));
await withPostgres(command, folder)
  .finally(() => rmSync(folder, { recursive: true, force: true }))
  .catch((error) => fail(error.code === 'ENOENT' ? `${error.path} is not installed.` : error));
