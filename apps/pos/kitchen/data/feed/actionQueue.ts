import type { KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import { revisionOf } from '../../model/feedUpdates';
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

/**
 * Shows each action at once, and sends an order's actions one by one, each on the revision that the last produced. What
 * the cook has pressed is still sent, and its failure reported, after the display has gone.
 */
export function createKitchenActionQueue({ save, changed, failed }: KitchenActionHandlers) {
  const entries = new Map<string, Entry>();

  function show({ confirmed, actions }: Entry) {
    changed(actions.reduce((row, action) => optimisticKitchenOrder(row, action), confirmed));
  }

  async function send(orderId: string, entry: Entry) {
    try {
      for (let next = entry.actions[0]; next; next = entry.actions[0]) {
        const saved = await save({ ...next, revision: revisionOf(entry.confirmed) });
        entry.confirmed = saved;
        entry.actions.shift();
        show(entry);
      }
    } catch (error) {
      changed(entry.confirmed);
      failed(error);
    } finally {
      entries.delete(orderId);
    }
  }

  return {
    enqueue(row: KitchenOrderRow, action: KitchenAction) {
      const sending = entries.get(action.orderId);
      const entry = sending ?? { confirmed: row, actions: [] };
      entries.set(action.orderId, entry);
      entry.actions.push(action);
      show(entry);
      if (!sending) void send(action.orderId, entry);
    },

    pendingIds: () => new Set(entries.keys()),
  };
}
