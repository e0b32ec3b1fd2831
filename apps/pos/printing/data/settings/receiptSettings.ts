import { parseJson } from '@/lib/json';
import { createListeners } from '@/lib/listeners';
import type { SqlSession } from '@/platform/database';
import { timestamp } from '../database/printDatabase';

/** One setting as it is exchanged with the backend. Of two values the greater stamp wins; null is a deletion. */
export type ReceiptSettingEntry = { scope: string; key: string; value: unknown; stamp: string };

/** The scope of the settings that all the location's devices share. */
export const SHARED = 'shared';

const STAMP_TIME_LENGTH = 24;

const changes = createListeners<[restaurantId: string]>();

export const subscribeReceiptSettings = changes.add;
/** For writers, once their transaction has ended. */
export const receiptSettingsChanged = changes.emit;

/** 32 random hexadecimal digits. */
export async function settingId(session: SqlSession): Promise<string> {
  const row = await session.first<{ id: string }>('SELECT lower(hex(randomblob(16))) AS id');
  return row?.id ?? '';
}

/** Later than every stamp of the location, even one from a device whose clock runs ahead of this one's. */
async function nextStampTime(session: SqlSession, restaurantId: string): Promise<number> {
  const latest = await session.first<{ stamp: string | null }>(
    'SELECT max(stamp) AS stamp FROM receipt_settings_local WHERE restaurant_id = ?',
    [restaurantId],
  );
  const latestTime = Date.parse(latest?.stamp?.slice(0, STAMP_TIME_LENGTH) ?? '') || 0;
  return Math.max(Date.now(), latestTime + 1);
}

/** A value as its column holds it. */
export const settingText = (value: unknown) => (value === null ? null : JSON.stringify(value));

/** `backdated` is for a value taken over from elsewhere: it loses against any choice made on any device. */
export async function writeReceiptSetting(
  transaction: SqlSession,
  restaurantId: string,
  scope: string,
  key: string,
  value: unknown,
  backdated = false,
): Promise<void> {
  const time = backdated ? 0 : await nextStampTime(transaction, restaurantId);
  const stamp = `${timestamp(time)}:${await settingId(transaction)}`;
  await transaction.run(
    `INSERT INTO receipt_settings_local (restaurant_id, scope, key, value, stamp, dirty) VALUES (?, ?, ?, ?, ?, 1)
     ON CONFLICT (restaurant_id, scope, key) DO UPDATE SET value = excluded.value, stamp = excluded.stamp, dirty = 1`,
    [restaurantId, scope, key, settingText(value), stamp],
  );
}

/** Null for a deleted setting, undefined for one that was never written. */
export async function readSharedSetting<Value>(session: SqlSession, restaurantId: string, key: string) {
  const row = await session.first<{ value: string | null }>(
    'SELECT value FROM receipt_settings_local WHERE restaurant_id = ? AND scope = ? AND key = ?',
    [restaurantId, SHARED, key],
  );
  return row ? ((parseJson(row.value) ?? null) as Value | null) : undefined;
}
