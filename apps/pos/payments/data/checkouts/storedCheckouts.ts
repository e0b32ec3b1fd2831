/*
 * Stores each location's records as one JSON object in the device's key-value store. Reads and
 * edits of one store take turns in a single queue.
 */
import { createSerialQueue } from '@/lib/serialQueue';
import { keyValue } from '@/platform/keyValue';

export const warnUnrecorded = (error: unknown) =>
  console.warn('[Checkout] Could not record the order', error);

/** Each location's checkouts of one kind, by id, kept on the device so that they outlive a restart. */
export function createStoredCheckouts<Checkout>(keyPrefix: string) {
  type ById = Record<string, Checkout>;
  const inTurn = createSerialQueue();
  const keyOf = (restaurantId: string) => `${keyPrefix}.${restaurantId}`;
  const read = async (restaurantId: string): Promise<ById> =>
    JSON.parse((await keyValue.getItem(keyOf(restaurantId))) || '{}');

  return {
    list: async (restaurantId: string) => Object.values(await inTurn(() => read(restaurantId))),
    change: (restaurantId: string, edit: (records: ById) => void): Promise<void> =>
      inTurn(async () => {
        // Reading, editing and writing share one turn. Two overlapping changes could otherwise
        // start from the same records, and the later write would drop the other's edit.
        const records = await read(restaurantId);
        edit(records);
        await keyValue.setItem(keyOf(restaurantId), JSON.stringify(records));
      }),
  };
}
