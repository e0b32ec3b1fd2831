import { mkdtempSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { errorMessage } from '../../apps/pos/lib/errors';

const ATTEMPTS = 3;

/** Fetches something in an empty folder, which is gone afterwards, and tries again if the network fails. */
export async function download(what: string, cache: string, fetchInto: (folder: string) => Promise<unknown>) {
  console.log(`Downloading ${what}…`);
  for (let attempt = 1; ; attempt++) {
    const folder = mkdtempSync(join(cache, 'download-'));
    try {
      return await fetchInto(folder);
    } catch (error) {
      if (attempt === ATTEMPTS) throw new Error(`Could not download ${what}:\n${errorMessage(error)}`);
      await pause(5_000 * attempt);
    } finally {
      rmSync(folder, { recursive: true, force: true });
    }
  }
}
