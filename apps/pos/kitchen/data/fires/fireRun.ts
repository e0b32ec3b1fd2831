import { checkPosConnection } from '@/app/backend/posConnection';
import { object, text } from '@/lib/looseValues';
import { isConnectionError } from '@/lib/posErrorMessages';
import { isAppActive } from '@/platform/appState';
import { cancelUnsentTicketPrint, hasPrintedTicket } from '@/printing/data/jobs/orderTickets';
import {
  finishTicketPrintAcknowledgement,
  saveTicketPrint,
  ticketPrintAcknowledgements,
} from '@/printing/data/ticketPrintOutbox';
import { atTableInTitle } from '@/tabs/data/atCurrentTable';
import {
  acknowledgeTicketPrint,
  calledOffOrderIds,
  LONGEST_DELAY_MS,
  type ProcessedFires,
  processTicketFires,
} from './fireCalls';
import type { TitledNotices } from './schedulerNotices';

const FIRE_FAILED = 'A scheduled ticket could not be fired. Check the ticket before sending another order.';
const SYNC_FAILED =
  'Ticket updates could not sync. Check the connection and your sign-in before sending another order.';

interface FireRun {
  restaurantId: string;
  /** Aborted when the scheduler stops. */
  life: AbortSignal;
  titled(title: string): TitledNotices;
  /** Waits for the prints only where the app has been left. */
  printStored(): unknown;
}

/** One that cannot be stored stays unacknowledged, and must not hold up the others. */
async function storePrints({ restaurantId, life, titled }: FireRun, { prints, deviceKey }: ProcessedFires) {
  // Apart from the others, which a copy that fails at every run would keep from ever being news.
  const notices = titled('Kitchen ticket not printed');
  const titles: string[] = [];
  for (const print of prints) {
    if (life.aborted) return;
    const title = text(object(print.result).ticket_title);
    try {
      const snapshot = await atTableInTitle(print.print_snapshot, title, life);
      await saveTicketPrint({ ...print, print_snapshot: snapshot }, restaurantId, deviceKey);
    } catch (error) {
      console.warn('[Ticket firing] Could not store a kitchen copy', error);
      titles.push(title || 'A ticket');
    }
  }
  if (titles.length === 0) return notices.forget();
  notices.notify(
    `${titles.join(', ')} could not be saved for printing. Tell the kitchen, or print from Expedite.`,
  );
}

async function cancelCalledOff({ restaurantId, life }: FireRun, orderIds: string[]) {
  if (orderIds.length === 0) return;
  try {
    for (const orderId of await calledOffOrderIds(restaurantId, orderIds, life)) {
      await cancelUnsentTicketPrint(restaurantId, orderId);
    }
  } catch (error) {
    if (!isConnectionError(error)) throw error;
  }
}

async function printAndAcknowledge(run: FireRun, deviceKey: string) {
  const { restaurantId, life } = run;
  const owed = (await ticketPrintAcknowledgements(restaurantId, deviceKey)).map((row) => row.order_id);
  await cancelCalledOff(run, owed);
  await run.printStored();
  for (const orderId of owed) {
    if (life.aborted) return;
    // A tablet that has been put away tries nothing again until it is back, and another may have to.
    if (!isAppActive() && !(await hasPrintedTicket(restaurantId, orderId))) continue;
    await acknowledgeTicketPrint(orderId, deviceKey, life);
    await finishTicketPrintAcknowledgement(restaurantId, orderId);
  }
}

/** One round with the backend. It never fails, and answers how long to wait for the next. */
export async function runTicketFires(run: FireRun): Promise<number> {
  const { life } = run;
  const notices = run.titled('Ticket firing');
  let nextDelayMs = LONGEST_DELAY_MS;
  try {
    const processed = await processTicketFires(run.restaurantId, life);
    nextDelayMs = processed.nextDelayMs;
    if (processed.hasFailures) notices.notify(FIRE_FAILED);
    await storePrints(run, processed);
    if (life.aborted) return nextDelayMs;
    await printAndAcknowledge(run, processed.deviceKey);
    if (!processed.hasFailures) notices.forget();
  } catch (error) {
    if (isConnectionError(error)) checkPosConnection();
    else notices.notify(SYNC_FAILED);
  }
  return nextDelayMs;
}
