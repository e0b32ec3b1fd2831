import { isPosOffline } from '@/app/backend/posConnection';
import { unlessRefused } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { createSerialQueue } from '@/lib/serialQueue';
import { onlineDedupKey } from '../../model/documents/onlineOrderDocument';
import type { PrintDocument } from '../../model/documents/printDocument';
import { CLAIMED_ELSEWHERE, type PrintJob } from '../../model/jobs/printJob';
import { inPrintTransaction, printDatabase } from '../database/printDatabase';
import { batchJobs, storedJobIds } from '../jobs/jobRows';
import { claimOnlineReceipt, printingDeviceId } from '../orders/onlineReceiptRequest';
import { getDocumentProfiles } from '../printers/printerRoles';
import { isSetUpElsewhere } from '../sync/printerBackup';

export type OnClaimed = () => unknown;

/** In place of the batch that holds a claim: it has been given back, or may have been. */
const GIVEN_BACK = null;
const UNANSWERED = '';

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

/**
 * Queues the order's jobs again that were left to another device, which has given it back or fallen silent. If that may
 * have printed, they keep the error that has their ticket marked. Answers all that the order has.
 */
export async function takeUpOnlineJobs(restaurantId: string, dedupKey: string, mayHaveTicket = false) {
  const database = await printDatabase();
  const ids = await storedJobIds(database, restaurantId, dedupKey);
  await database.run(
    `UPDATE print_jobs SET state = 'queued', error = CASE WHEN ? THEN error END
     WHERE id IN (${ids.join()}) AND state = 'cancelled' AND error = ?`,
    [mayHaveTicket ? 1 : 0, CLAIMED_ELSEWHERE],
  );
  return ids;
}

/** Whether the backend has taken the order back. If it takes none, this device keeps it. */
async function releaseOrder({ restaurantId, dedupKey }: PrintDocument, orderId: string): Promise<boolean> {
  const database = await printDatabase();
  const hold = (batchKey: string | null) =>
    database.run('UPDATE online_print_claims SET batch_key = ? WHERE restaurant_id = ? AND order_id = ?', [
      batchKey,
      restaurantId,
      orderId,
    ]);
  // First, so that after a lost answer the next attempt gives it back again.
  await hold(UNANSWERED);
  const release = { p_order_id: orderId, p_device_id: await printingDeviceId() };
  const releasing = callWhileAwaited('release_pos_online_receipt', release);
  const isReleased = await releasing.then(() => true, unlessRefused);
  await hold(isReleased ? GIVEN_BACK : dedupKey);
  return isReleased;
}

/** Whether this device may print the document. Only online orders, and tickets that it has given back, need a claim. */
export async function claimOnlineOrder(document: PrintDocument, onClaimed?: OnClaimed): Promise<boolean> {
  const { restaurantId, onlineOrderId, onlineIsTest = false, dedupKey, isForTill, checkout } = document;
  if (!onlineOrderId) return true;
  const order = [restaurantId, onlineOrderId, onlineIsTest ? 1 : 0];

  return inTurn(async () => {
    const database = await printDatabase();
    const known = await database.first<{ batch_key: string | null }>(
      'SELECT batch_key FROM online_print_claims WHERE restaurant_id = ? AND order_id = ? AND is_test = ?',
      order,
    );
    if (known?.batch_key === dedupKey) return true;
    // Nobody can be asked, and the kitchen cannot wait.
    if (isPosOffline() && isForTill && checkout?.order.mayBeSecondTicket) return true;
    // A backend that takes no order back grants no second claim of it either.
    if (known?.batch_key === UNANSWERED && !(await releaseOrder(document, onlineOrderId))) return true;
    const mayPrint =
      (await leavesClaimToKitchen(document)) ||
      (await claimOnlineReceipt(restaurantId, onlineIsTest, onlineOrderId));
    if (!mayPrint) return false;
    await database.run(
      'INSERT OR REPLACE INTO online_print_claims (restaurant_id, order_id, is_test, batch_key) VALUES (?, ?, ?, ?)',
      [...order, dedupKey],
    );
    await takeUpOnlineJobs(restaurantId, dedupKey);
    // Announcing a new online order must neither delay nor fail its print.
    if (!known && !isForTill)
      Promise.resolve()
        .then(onClaimed)
        .catch(() => undefined);
    return true;
  });
}

/** The tickets that a till prints by itself, of one order each. */
const TILL_TICKET = /^(?:pos-fire|cash-kitchen):/;

/**
 * From then on a till's own ticket is claimed like an online order's, if another device has a printer for it. Answers the
 * order's id.
 */
async function shareTicket(document: PrintDocument): Promise<string | undefined> {
  const { restaurantId, dedupKey, checkout } = document;
  if (!checkout || !TILL_TICKET.test(dedupKey) || !(await isSetUpElsewhere(document))) return;
  const { orderId } = checkout.payment;
  const isTest = checkout.order.isTest;
  const shared = JSON.stringify({ onlineOrderId: orderId, onlineIsTest: isTest, isForTill: true });
  await inPrintTransaction(async (transaction) => {
    const ids = await storedJobIds(transaction, restaurantId, dedupKey);
    await transaction.run(
      `UPDATE print_jobs SET document = json_patch(document, ?) WHERE id IN (${ids.join()})`,
      [shared],
    );
    await transaction.run(
      'INSERT OR IGNORE INTO print_batches (restaurant_id, dedup_key, job_ids) VALUES (?, ?, ?)',
      [restaurantId, onlineDedupKey(orderId), JSON.stringify(ids)],
    );
    await transaction.run(
      'INSERT OR IGNORE INTO online_print_claims (restaurant_id, order_id, is_test, batch_key) VALUES (?, ?, ?, ?)',
      [restaurantId, orderId, isTest ? 1 : 0, dedupKey],
    );
  });
  return orderId;
}

/**
 * For a ticket of this device whose printer was found to be away: a tablet beside this one may have one that works. It
 * stays here once it may have come out, or is about to.
 */
export async function giveBackTicket(document: PrintDocument) {
  const { restaurantId, dedupKey } = document;
  await inTurn(async () => {
    const jobs = await batchJobs(restaurantId, dedupKey);
    const isStuck = ({ state }: PrintJob) => state === 'blocked';
    if (!jobs.some(isStuck) || !jobs.every((job) => job.kind !== 'kitchen' || isStuck(job))) return;
    const orderId = document.onlineOrderId ?? (await shareTicket(document));
    if (!orderId) return;
    const database = await printDatabase();
    const order = [restaurantId, orderId];
    const claim = await database.first<{ batch_key: string | null }>(
      'SELECT batch_key FROM online_print_claims WHERE restaurant_id = ? AND order_id = ?',
      order,
    );
    if (!claim || claim.batch_key === GIVEN_BACK) return;
    await releaseOrder(document, orderId);
  });
}
