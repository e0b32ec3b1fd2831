import { createSerialQueue } from '@/lib/serialQueue';
import { onlineDedupKey } from '../../model/documents/onlineOrderDocument';
import type { PrintDocument } from '../../model/documents/printDocument';
import { printDatabase } from '../database/printDatabase';
import { claimOnlineReceipt } from '../orders/onlineReceiptRequest';

export type OnClaimed = () => unknown;

// The jobs of one order may be on both transport queues at once: the second must find the first one's claim.
const inTurn = createSerialQueue();

/** Whether this device may print the document. Only an online order needs a claim, which is for good. */
export async function claimOnlineOrder(document: PrintDocument, onClaimed?: OnClaimed): Promise<boolean> {
  const { restaurantId, onlineOrderId, onlineIsTest = false, dedupKey } = document;
  if (!onlineOrderId) return true;
  const claim = [restaurantId, onlineOrderId, onlineIsTest ? 1 : 0, dedupKey];

  return inTurn(async () => {
    const database = await printDatabase();
    const held = await database.first(
      'SELECT 1 FROM online_print_claims WHERE restaurant_id = ? AND order_id = ? AND is_test = ? AND batch_key = ?',
      claim,
    );
    if (held) return true;
    if (!(await claimOnlineReceipt(restaurantId, onlineIsTest, onlineOrderId))) return false;
    await database.run(
      'INSERT OR IGNORE INTO online_print_claims (restaurant_id, order_id, is_test, batch_key) VALUES (?, ?, ?, ?)',
      claim,
    );
    // Announcing the order must neither delay nor fail its print.
    if (dedupKey === onlineDedupKey(onlineOrderId))
      Promise.resolve()
        .then(onClaimed)
        .catch(() => undefined);
    return true;
  });
}
