import { getPosDeviceId } from '@/backend/deviceId';
import { posBuildInfo } from '@/backend/posBuildInfo';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { accessToken, sendWebApi } from '@/backend/webApi';
import { onceSucceeded } from '@/lib/singleFlight';
import { printDatabase } from '../database/printDatabase';
import { initializePrintErrorLog } from '../database/printErrorLog';

const BATCH_SIZE = 25;

const databaseWithLog = onceSucceeded(async () => {
  const database = await printDatabase();
  await initializePrintErrorLog(database);
  return database;
});

async function uploadBatch(restaurantId: string, signal: AbortSignal): Promise<void> {
  const database = await databaseWithLog();
  const rows = await database.all<{ event_id: string; payload: string }>(
    'SELECT event_id, payload FROM print_error_events WHERE restaurant_id = ? AND uploaded = 0 ORDER BY rowid LIMIT ?',
    [restaurantId, BATCH_SIZE],
  );
  if (rows.length === 0 || signal.aborted) return;

  const token = await accessToken('Signed out.');
  const body = {
    restaurantId,
    deviceId: await getPosDeviceId(),
    version: `${posBuildInfo.version} (${posBuildInfo.build})`,
    events: rows.map(({ event_id, payload }) => ({ event_id, ...JSON.parse(payload) })),
  };
  const response = await sendWebApi('/api/pos/print-errors', { body, token, signal });
  if (!response.ok) return;
  await database.run(
    `UPDATE print_error_events SET uploaded = 1 WHERE event_id IN (${rows.map(() => '?').join()})`,
    rows.map(({ event_id }) => event_id),
  );
}

/** Uploads the oldest print errors. It never fails: what did not go out waits for the next run. */
export function syncPrintErrors(restaurantId: string, signal?: AbortSignal): Promise<void> {
  return readWithDeadline((own) => uploadBatch(restaurantId, own), signal).catch(() => undefined);
}
