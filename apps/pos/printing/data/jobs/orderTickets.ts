import { firedDedupKey } from '../../model/documents/firedTicketDocument';
import { onlineDedupKey } from '../../model/documents/onlineOrderDocument';
import { displayDedupKey, kitchenDedupKey } from '../../model/documents/orderDocuments';
import type { PrintDocument } from '../../model/documents/printDocument';
import { printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNSENT } from '../database/queueTables';

const keyFamilies = [firedDedupKey, kitchenDedupKey, onlineDedupKey, displayDedupKey];

/** Cancels an order's kitchen tickets, whatever had them printed, on every printer that they have not been sent to. */
export async function cancelUnsentTicketPrint(restaurantId: string, orderId: string): Promise<void> {
  // A document's jobs have its key, or begin with that and a colon, which ";" comes after.
  await (await printDatabase()).run(
    `UPDATE print_jobs SET state = 'cancelled', updated_at = ?, bytes = NULL
     WHERE id IN (
       SELECT print_jobs.id FROM json_each(?) AS wanted
       CROSS JOIN print_jobs ON restaurant_id = ? AND dedup_key BETWEEN wanted.value AND wanted.value || ';'
       WHERE kind = 'kitchen'
     ) AND ${IS_UNSENT}`,
    [timestamp(), JSON.stringify(keyFamilies.map((keyOf) => keyOf(orderId))), restaurantId],
  );
}

/** A ticket that was stored while there was no printer has to be claimed by now, since another till may have printed it. */
export async function makeTicketClaimable(document: PrintDocument): Promise<void> {
  await (await printDatabase()).run(
    `UPDATE print_jobs SET document = ? WHERE restaurant_id = ? AND dedup_key = ? AND profile IS NULL AND ${IS_UNSENT}`,
    [JSON.stringify(document), document.restaurantId, document.dedupKey],
  );
}
