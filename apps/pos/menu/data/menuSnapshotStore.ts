import { parseJson } from '@/lib/json';
import { createSerialQueue } from '@/lib/serialQueue';
import { onceSucceeded } from '@/lib/singleFlight';
import type { Database } from '@/platform/database';
import { openSoundDatabase } from '@/platform/soundDatabase';
import type { MenuSnapshot } from '../model/menuSnapshot';

const CREATE_TABLE = `
  CREATE TABLE IF NOT EXISTS menu_snapshots (
    restaurant_id TEXT PRIMARY KEY NOT NULL,
    schema_version INTEGER NOT NULL,
    synced_at TEXT NOT NULL,
    payload TEXT NOT NULL
  )`;

const UPSERT = `
  INSERT INTO menu_snapshots (restaurant_id, schema_version, synced_at, payload) VALUES (?, ?, ?, ?)
  ON CONFLICT (restaurant_id) DO UPDATE SET
    schema_version = excluded.schema_version, synced_at = excluded.synced_at, payload = excluded.payload`;

const createTable = (database: Database) => database.exec(CREATE_TABLE);

const menuDatabase = onceSucceeded(() => openSoundDatabase('korvel-pos.db', createTable));

const inTurn = createSerialQueue();
const saves = new WeakMap<MenuSnapshot, Promise<void>>();
let last: { restaurantId: string; snapshot: MenuSnapshot } | null = null;

async function write(snapshot: MenuSnapshot) {
  const restaurantId = snapshot.restaurant.id;
  const database = await menuDatabase();
  await database.run(UPSERT, [
    restaurantId,
    snapshot.schemaVersion,
    snapshot.syncedAt,
    JSON.stringify(snapshot),
  ]);
  last = { restaurantId, snapshot };
}

/** A record is written once, so callers can hand over every state they hold. */
export function saveMenuSnapshot(snapshot: MenuSnapshot): Promise<void> {
  const save =
    saves.get(snapshot) ??
    inTurn(() => write(snapshot)).catch((error: unknown) => {
      saves.delete(snapshot);
      throw error;
    });
  saves.set(snapshot, save);
  return save;
}

/** The stored record as it is, which may be of an older schema. Waits for the saves before it. */
export function loadMenuSnapshot(restaurantId: string): Promise<MenuSnapshot | null> {
  return inTurn(async () => {
    if (last?.restaurantId === restaurantId) return last.snapshot;

    const database = await menuDatabase();
    const row = await database.first<{ payload: string }>(
      'SELECT payload FROM menu_snapshots WHERE restaurant_id = ?',
      [restaurantId],
    );
    if (!row) return null;

    const snapshot = parseJson(row.payload) as MenuSnapshot | undefined;
    if (!snapshot) {
      await database.run('DELETE FROM menu_snapshots WHERE restaurant_id = ?', [restaurantId]);
      return null;
    }
    last = { restaurantId, snapshot };
    saves.set(snapshot, Promise.resolve());
    return snapshot;
  });
}
