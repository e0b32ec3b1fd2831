import { getSupabaseClient } from '@/backend/client';
import { getPosDeviceId } from '@/backend/deviceId';
import { isPosOffline } from '@/backend/posConnection';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf, callRpc } from '@/backend/rpc';
import { chunk } from '@/lib/collections';
import { parseJson } from '@/lib/json';
import { objects, text } from '@/lib/looseValues';
import { createKeyedFlights } from '@/lib/singleFlight';
import type { SqlSession } from '@/platform/database';
import { inPrintTransaction, printDatabase } from '../database/printDatabase';
import { savedPrinters } from '../printers/savedPrinterStore';
import {
  type ReceiptSettingEntry,
  receiptSettingsChanged,
  SHARED,
  settingText,
} from '../settings/receiptSettings';
import { preparePrinterBackup, restorePrinterBackup } from './printerBackup';
import { readSettingEntry } from './readSettingEntry';

const PUSH_CHUNK = 100;
const PULL_PAGE = 250;

/** What the backend holds of a setting after taking the entry with that stamp. */
type Answered = ReceiptSettingEntry & { sentStamp: string };

const sharedByLocation = createKeyedFlights<void>();

/** A row that cannot be printed with is left where it is, and holds up no other. */
function usableEntry(row: unknown): ReceiptSettingEntry[] {
  try {
    return [readSettingEntry(row)];
  } catch (error) {
    console.warn('[Receipt settings] Skipped a setting', error);
    return [];
  }
}

async function push(restaurantId: string, signal: AbortSignal): Promise<Answered[]> {
  const dirty = await (await printDatabase()).all<ReceiptSettingEntry & { value: string | null }>(
    'SELECT scope, key, value, stamp FROM receipt_settings_local WHERE restaurant_id = ? AND dirty = 1 ORDER BY stamp',
    [restaurantId],
  );
  const answered: Answered[] = [];
  for (const rows of chunk(dirty, PUSH_CHUNK)) {
    const entries = rows.map((row) => ({ ...row, value: parseJson(row.value) ?? null }));
    const answer = await callRpc(
      'sync_pos_receipt_settings',
      { p_restaurant_id: restaurantId, p_entries: entries },
      signal,
    );
    for (const held of objects(answer)) {
      const sent = entries.find(({ scope, key }) => scope === held.scope && key === held.key);
      if (sent) answered.push({ ...(usableEntry(held)[0] ?? sent), sentStamp: sent.stamp });
    }
  }
  return answered;
}

async function pull(
  restaurantId: string,
  scope: string,
  signal: AbortSignal,
  afterKey = '',
): Promise<ReceiptSettingEntry[]> {
  const query = getSupabaseClient()
    .from('pos_receipt_settings')
    .select('scope, key, value, stamp')
    .eq('restaurant_id', restaurantId)
    .eq('scope', scope)
    .gt('key', afterKey)
    .order('key')
    .limit(PULL_PAGE);
  const rows = objects(await answerOf(query, signal));
  const page = rows.flatMap(usableEntry);
  const lastOfFullPage = rows[PULL_PAGE - 1];
  return lastOfFullPage
    ? page.concat(await pull(restaurantId, scope, signal, text(lastOfFullPage.key)))
    : page;
}

/** Answers whether any setting now reads differently. */
async function merge(
  transaction: SqlSession,
  restaurantId: string,
  answered: Answered[],
  pulled: ReceiptSettingEntry[],
) {
  let changed = false;
  for (const { scope, key, value, stamp, sentStamp } of answered) {
    // A row that was written again during the push has another stamp, and stays dirty.
    const { changes } = await transaction.run(
      `UPDATE receipt_settings_local SET value = ?, stamp = ?, dirty = 0
       WHERE restaurant_id = ? AND scope = ? AND key = ? AND stamp = ?`,
      [settingText(value), stamp, restaurantId, scope, key, sentStamp],
    );
    changed ||= changes > 0 && stamp !== sentStamp;
  }
  for (const { scope, key, value, stamp } of pulled) {
    const { changes } = await transaction.run(
      `INSERT INTO receipt_settings_local (restaurant_id, scope, key, value, stamp, dirty) VALUES (?, ?, ?, ?, ?, 0)
       ON CONFLICT (restaurant_id, scope, key) DO UPDATE SET value = excluded.value, stamp = excluded.stamp
       WHERE dirty = 0 AND excluded.stamp > stamp`,
      [restaurantId, scope, key, settingText(value), stamp],
    );
    changed ||= changes > 0;
  }
  return changed;
}

async function exchange(restaurantId: string, deviceScope: string, signal: AbortSignal) {
  const answered = await push(restaurantId, signal);
  const pulled = [
    ...(await pull(restaurantId, SHARED, signal)),
    ...(await pull(restaurantId, deviceScope, signal)),
  ];
  return { answered, pulled };
}

async function sync(restaurantId: string, signal?: AbortSignal): Promise<void> {
  // Reading the printers takes over older styles and gives each printer its own, all of which go out below.
  await savedPrinters(restaurantId);
  const deviceScope = `device:${await getPosDeviceId()}`;
  await inPrintTransaction((transaction) => preparePrinterBackup(transaction, restaurantId, deviceScope));
  if (signal?.aborted) return;

  // Only the exchange has a deadline: a busy device can take longer than that to open its own database.
  const { answered, pulled } = await readWithDeadline(
    (own) => exchange(restaurantId, deviceScope, own),
    signal,
  );

  const merged = await inPrintTransaction((transaction) =>
    merge(transaction, restaurantId, answered, pulled),
  );
  const restored = await inPrintTransaction((transaction) =>
    restorePrinterBackup(transaction, restaurantId, deviceScope),
  );
  if (merged || restored) receiptSettingsChanged(restaurantId);
}

/** Exchanges the location's receipt settings, and this device's printer backup, with the backend. */
export async function syncReceiptSettings(restaurantId: string, signal?: AbortSignal): Promise<void> {
  if (isPosOffline() || signal?.aborted) return;
  await sharedByLocation(restaurantId, () => sync(restaurantId, signal));
}
