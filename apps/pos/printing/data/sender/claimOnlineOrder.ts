import { createSerialQueue } from '@/lib/serialQueue';
import type { PrintDocument } from '../../model/documents/printDocument';
import { printDatabase } from '../database/printDatabase';
import { onlineReceiptRequest } from '../orders/onlineReceiptRequest';
import { getDocumentProfiles } from '../printers/printerRoles';
import { isSetUpElsewhere } from '../sync/printerBackup';

export type OnClaimed = () => unknown;

// The jobs of one order may be on both transport queues at once: the second must find the first one's claim.
const inTurn = createSerialQueue();

/**
 * An order has one claim. Where only another device prints its ticket, that one must still get it once it or its printer
 * is back, so customer copies print here without.
 */
async function leavesClaimToKitchen(document: PrintDocument): Promise<boolean> {
  if (document.kind === 'kitchen') return false;
  const ticket = { ...document, kind: 'kitchen' as const };
  return (await getDocumentProfiles(ticket)).length === 0 && isSetUpElsewhere(ticket);
}

/** Whether this device may print the document. Any but an online order needs no claim. */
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
    const mayPrint =
      (await leavesClaimToKitchen(document)) ||
      (await onlineReceiptRequest(restaurantId, onlineIsTest, onlineOrderId)).claimed;
    if (!mayPrint) return false;
    await database.run(
      'INSERT OR IGNORE INTO online_print_claims (restaurant_id, order_id, is_test, batch_key) VALUES (?, ?, ?, ?)',
      claim,
    );
    // Announcing the order must neither delay nor fail its print.
    Promise.resolve()
      .then(onClaimed)
      .catch(() => undefined);
    return true;
  });
}
