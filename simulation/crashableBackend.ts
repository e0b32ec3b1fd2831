import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Sql } from '@local-backend/gateway/database/sql';
import { startBackendProcess } from '@local-backend/testing/testBackend';
import { onTestFinished } from 'vitest';

export type CrashableBackend = Awaited<ReturnType<typeof startCrashableBackend>>;

/** The local backend with its data on disk. After a crash it comes back at the same address. */
export async function startCrashableBackend() {
  const dataFolder = mkdtempSync(join(tmpdir(), 'korvel-simulation-'));
  let running = startBackendProcess({ dataFolder });
  onTestFinished(async () => {
    await (await running).kill();
    rmSync(dataFolder, { recursive: true, force: true });
  });
  const { url, control } = await running;
  const port = Number(new URL(url).port);

  return {
    url,
    control,
    /** Plain queries only. One that is made during a crash waits for the restart. */
    sql: (async (text: string, params?: unknown[]) => (await running).sql(text, params)) as Sql,
    whenUp: () => running,
    crash() {
      running = running.then(({ kill }) => kill()).then(() => startBackendProcess({ dataFolder, port }));
    },
  };
}
