import { revisionOf } from '../../model/feedUpdates';
import type { KitchenOrderRow } from '../../model/kitchenFeed';
import { optimisticKitchenOrder } from '../../model/optimisticOrder';
import type { KitchenAction } from '../../model/prepStatus';

export interface KitchenActionHandlers {
  /** Answers the order's row as the backend now holds it. */
  save(action: KitchenAction): Promise<KitchenOrderRow>;
  changed(row: KitchenOrderRow): void;
  failed(error: unknown): void;
}

interface Entry {
  confirmed: KitchenOrderRow;
  /** Not yet confirmed, oldest first. */
  actions: KitchenAction[];
}

export type KitchenActionQueue = ReturnType<typeof createKitchenActionQueue>;

/** Shows each action at once, and sends an order's actions one by one, each on the revision that the last produced. */
export function createKitchenActionQueue({ save, changed, failed }: KitchenActionHandlers) {
  const entries = new Map<string, Entry>();
  let disposed = false;

  function show({ confirmed, actions }: Entry) {
    changed(actions.reduce((row, action) => optimisticKitchenOrder(row, action), confirmed));
  }

  async function send(orderId: string, entry: Entry) {
    try {
      for (let next = entry.actions[0]; next; next = entry.actions[0]) {
        const saved = await save({ ...next, revision: revisionOf(entry.confirmed) });
        if (disposed) return;
        entry.confirmed = saved;
        entry.actions.shift();
        show(entry);
      }
    } catch (error) {
      if (disposed) return;
      changed(entry.confirmed);
      failed(error);
    } finally {
      entries.delete(orderId);
    }
  }

  return {
    enqueue(row: KitchenOrderRow, action: KitchenAction) {
      if (disposed) return;
      const sending = entries.get(action.orderId);
      const entry = sending ?? { confirmed: row, actions: [] };
      entries.set(action.orderId, entry);
      entry.actions.push(action);
      show(entry);
      if (!sending) void send(action.orderId, entry);
    },

    pendingIds: () => new Set(entries.keys()),

    /** Every order returns to its confirmed row, and late answers are ignored. */
    dispose() {
      disposed = true;
      for (const { confirmed } of entries.values()) changed(confirmed);
      entries.clear();
    },
  };
}
