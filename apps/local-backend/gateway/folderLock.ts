import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, realpathSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { StartRefusal } from './refusal';

function lockAddress(folder: string) {
  const name = `korvel-${createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), name);
}

async function isAnswered(address: string) {
  const socket = connect(address);
  return once(socket, 'connect')
    .then(
      () => true,
      () => false,
    )
    .finally(() => socket.destroy());
}

/**
 * Keeps a second backend out of a data folder, which the embedded database would let it corrupt. The lock is a
 * listening socket: unlike a file with a process id, it ends with its process, however that ends.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  try {
    mkdirSync(folder, { recursive: true });
  } catch (error) {
    throw new StartRefusal(`The folder ${folder} cannot be made (${(error as NodeJS.ErrnoException).code}).`);
  }
  const address = lockAddress(folder);
  const taken = new StartRefusal(`Another local backend is already using ${folder}; stop it first.`);
  if (await isAnswered(address)) throw taken;
  // Where the socket is a file, a killed process leaves it behind.
  if (address.startsWith(tmpdir())) rmSync(address, { force: true });

  const lock = createServer((socket) => socket.destroy()).listen(address);
  await once(lock, 'listening').catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'EADDRINUSE' ? taken : error;
  });
  lock.unref();
  return () => lock.close();
}
