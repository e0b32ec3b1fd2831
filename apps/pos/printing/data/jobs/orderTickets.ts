import { keepAsking } from '@/app/backend/keepTrying';
import { callRpc } from '@/app/backend/rpc';
import { isConnectionError } from '@/lib/posErrorMessages';
import { firedDedupKey } from '../../model/documents/firedTicketDocument';
import { onlineDedupKey } from '../../model/documents/onlineOrderDocument';
import { displayDedupKey, kitchenDedupKey } from '../../model/documents/orderDocuments';
import { CLAIMED_ELSEWHERE } from '../../model/jobs/printJob';
import { printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNSENT } from '../database/queueTables';

// An order's kitchen tickets on this device, whatever had them printed.

const keyFamilies = [firedDedupKey, kitchenDedupKey, onlineDedupKey, displayDedupKey];

/** A document's jobs have its key, or begin with that and a colon, which ";" comes after. */
const TICKETS = `
  SELECT print_jobs.id FROM json_each(?) AS wanted
  CROSS JOIN print_jobs ON restaurant_id = ? AND dedup_key BETWEEN wanted.value AND wanted.value || ';'
  WHERE kind = 'kitchen'`;
const ticketsOf = (restaurantId: string, orderId: string) => [
  JSON.stringify(keyFamilies.map((keyOf) => keyOf(orderId))),
  restaurantId,
];

/** Also finds the ticket of a whole table, by the key of the order's own. */
const BATCH = 'SELECT value FROM print_batches, json_each(job_ids) WHERE restaurant_id = ? AND dedup_key = ?';

/**
 * Whether one may have come out already, or is about to, here or on the device that it was left to. Those of the document
 * with the key `own` do not count here.
 */
export async function hasPrintedTicket(restaurantId: string, orderId: string, own = ''): Promise<boolean> {
  const printed = await (await printDatabase()).first(
    `SELECT 1 FROM print_jobs WHERE id IN (${TICKETS} UNION ALL ${BATCH})
       AND (error = ? OR NOT ${IS_UNSENT} AND state <> 'cancelled' AND dedup_key NOT BETWEEN ? AND ? || ';')`,
    [
      ...ticketsOf(restaurantId, orderId),
      restaurantId,
      kitchenDedupKey(orderId),
      CLAIMED_ELSEWHERE,
      own,
      own,
    ],
  );
  return printed !== null;
}

/** Whether this device has or had one to print. */
export async function hasTicketJob(restaurantId: string, orderId: string): Promise<boolean> {
  const own = [...ticketsOf(restaurantId, orderId), restaurantId, kitchenDedupKey(orderId)];
  return (await (await printDatabase()).first(`${TICKETS} UNION ALL ${BATCH}`, own)) !== null;
}

/** The kitchen has it from staff: on paper, or by word. Whichever device still prints one says that it may be the second. */
export function tellOthersOfTicket(orderId: string): void {
  const mark = async () => void (await callRpc('mark_pos_ticket_printed', { p_order_id: orderId }));
  keepAsking(mark, new AbortController().signal, (error) => {
    if (!isConnectionError(error)) console.warn('[Printing] Other devices cannot hear of a ticket', error);
  });
}

/** Cancels them on every printer that they have not been sent to. */
export async function cancelUnsentTicketPrint(restaurantId: string, orderId: string): Promise<void> {
  await (await printDatabase()).run(
    `UPDATE print_jobs SET state = 'cancelled', updated_at = ?, bytes = NULL WHERE id IN (${TICKETS}) AND ${IS_UNSENT}`,
    [timestamp(), ...ticketsOf(restaurantId, orderId)],
  );
}
