import { backendErrorCode } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { createSerialQueue } from '@/lib/serialQueue';
import type { PrintDocument } from '../../model/documents/printDocument';
import type { PrintJob } from '../../model/jobs/printJob';
import { printDatabase } from '../database/printDatabase';
import { batchJobs, storedJobIds } from '../jobs/jobRows';
import { onlineReceiptRequest, printingDeviceId } from '../orders/onlineReceiptRequest';
import { getDocumentProfiles } from '../printers/printerRoles';
import { isSetUpElsewhere } from '../sync/printerBackup';

export type OnClaimed = () => unknown;

export const CLAIMED_ELSEWHERE =
  'Online receipt already claimed by this POS or no longer eligible for auto-print.';

/** In place of the batch that holds a claim: it may have been given back. */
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

/** Queues the order's jobs again that were left to another device, which has given it back. Answers all that it has. */
export async function takeUpOnlineJobs(restaurantId: string, dedupKey: string): Promise<number[]> {
  const database = await printDatabase();
  const ids = await storedJobIds(database, restaurantId, dedupKey);
  await database.run(
    `UPDATE print_jobs SET state = 'queued', error = NULL
     WHERE id IN (${ids.join()}) AND state = 'cancelled' AND error = ?`,
    [CLAIMED_ELSEWHERE],
  );
  return ids;
}

/** Whether this device may print the document. Any but an online order needs no claim. */
export async function claimOnlineOrder(document: PrintDocument, onClaimed?: OnClaimed): Promise<boolean> {
  const { restaurantId, onlineOrderId, onlineIsTest = false, dedupKey } = document;
  if (!onlineOrderId) return true;
  const order = [restaurantId, onlineOrderId, onlineIsTest ? 1 : 0];

  return inTurn(async () => {
    const database = await printDatabase();
    const known = await database.first<{ batch_key: string | null }>(
      'SELECT batch_key FROM online_print_claims WHERE restaurant_id = ? AND order_id = ? AND is_test = ?',
      order,
    );
    if (known?.batch_key === dedupKey) return true;
    const mayPrint =
      (await leavesClaimToKitchen(document)) ||
      (await onlineReceiptRequest(restaurantId, onlineIsTest, onlineOrderId)).claimed;
    if (!mayPrint) return false;
    await database.run(
      'INSERT OR REPLACE INTO online_print_claims (restaurant_id, order_id, is_test, batch_key) VALUES (?, ?, ?, ?)',
      [...order, dedupKey],
    );
    await takeUpOnlineJobs(restaurantId, dedupKey);
    // Announcing the order must neither delay nor fail its print.
    if (!known)
      Promise.resolve()
        .then(onClaimed)
        .catch(() => undefined);
    return true;
  });
}

/**
 * For an order of this device whose printer was found to be away: a tablet beside this one may have one that works. It
 * stays here once its kitchen ticket may have come out, or is about to.
 */
export async function giveBackOnlineOrder({ restaurantId, onlineOrderId, dedupKey }: PrintDocument) {
  if (!onlineOrderId) return;
  await inTurn(async () => {
    const database = await printDatabase();
    const order = [restaurantId, onlineOrderId];
    const claim = await database.first<{ batch_key: string | null }>(
      'SELECT batch_key FROM online_print_claims WHERE restaurant_id = ? AND order_id = ?',
      order,
    );
    if (!claim || claim.batch_key === null) return;
    const jobs = await batchJobs(restaurantId, dedupKey);
    const isStuck = ({ state }: PrintJob) => state === 'blocked';
    if (!jobs.some(isStuck) || !jobs.every((job) => job.kind !== 'kitchen' || isStuck(job))) return;
    const hold = (batchKey: string | null) =>
      database.run('UPDATE online_print_claims SET batch_key = ? WHERE restaurant_id = ? AND order_id = ?', [
        batchKey,
        ...order,
      ]);
    // First, so that after a lost answer the next attempt asks whose it is, or gives it back again.
    await hold(UNANSWERED);
    const release = { p_order_id: onlineOrderId, p_device_id: await printingDeviceId() };
    await callWhileAwaited('release_pos_online_receipt', release).catch(async (error: unknown) => {
      if (backendErrorCode(error)) await hold(dedupKey);
      throw error;
    });
    await hold(null);
  });
}
