import { checkPosConnection } from '@/backend/posConnection';
import { backendNow } from '@/lib/backendTime';
import { isConnectionError } from '@/lib/posErrorMessages';
import { cancelUnsentTicketPrint } from '@/printing/data/jobs/orderTickets';
import { calledOffOrderIds } from '@/printing/data/orders/unwantedPrints';
import {
  finishTicketPrintAcknowledgement,
  saveTicketPrint,
  ticketPrintAcknowledgements,
} from '@/printing/data/ticketPrintOutbox';
import type { FiredTicketPrint } from '@/printing/model/documents/firedTicketDocument';
import { endProblem, tellOfProblem } from '@/ui/notices/recurringProblems';
import { withdraw } from '@/ui/notices/showNotices';
import {
  acknowledgeTicketPrint,
  LONGEST_DELAY_MS,
  type ProcessedFires,
  processTicketFires,
} from './fireCalls';

const TITLE = 'Ticket firing';
const FIRE_FAILED = 'A scheduled ticket could not be fired. Check the ticket before sending another order.';
const SYNC_FAILED =
  'Ticket updates could not sync. Check the connection and your sign-in before sending another order.';
const PRINTER_TITLE = 'Kitchen printing';
const NO_PRINTER =
  'Fired tickets are on Expedite only. Assign a kitchen printer in Settings, or wake the tablet that has one.';
/** A copy that no tablet prints comes at once, and that of a silent tablet after a minute. */
const SILENCE_MS = 30_000;

interface FireRun {
  restaurantId: string;
  /** Aborted when the scheduler stops. */
  life: AbortSignal;
  startPrinting(): void;
}

/** A copy that cannot be stored stays unacknowledged, and must not hold up the others. */
async function storePrints({ restaurantId, life }: FireRun, { prints, deviceKey }: ProcessedFires) {
  let allStored = true;
  const unprinted: FiredTicketPrint[] = [];
  for (const print of prints) {
    if (life.aborted) break;
    try {
      if (!(await saveTicketPrint(print, restaurantId, deviceKey))) unprinted.push(print);
    } catch (error) {
      console.warn('[Ticket firing] Could not store a kitchen copy', error);
      allStored = false;
    }
  }
  return { allStored, unprinted };
}

let wasUnprinted = false;

/**
 * Where there is no printer staff are told once, for the kitchen may well cook from its display. That the tablet with the printer
 * keeps silent is news each time.
 */
function tellOfUnprinted(prints: FiredTicketPrint[]) {
  const isLate = ({ result }: FiredTicketPrint) =>
    backendNow() - Date.parse(result.completed_at) >= SILENCE_MS;
  const isUnprinted = prints.length > 0;
  if (isUnprinted && !wasUnprinted && prints.every(isLate)) endProblem(PRINTER_TITLE);
  if (isUnprinted) tellOfProblem(PRINTER_TITLE, NO_PRINTER);
  else withdraw(PRINTER_TITLE);
  wasUnprinted = isUnprinted;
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
  run.startPrinting();
  for (const orderId of owed) {
    if (life.aborted) return;
    await acknowledgeTicketPrint(orderId, deviceKey, life);
    await finishTicketPrintAcknowledgement(restaurantId, orderId);
  }
}

/** One round with the backend. It never fails, and answers how long to wait for the next. */
export async function runTicketFires(run: FireRun): Promise<number> {
  const { restaurantId, life } = run;
  const tell = (problem: string) => life.aborted || tellOfProblem(TITLE, problem);
  let nextDelayMs = LONGEST_DELAY_MS;
  try {
    const processed = await processTicketFires(restaurantId, life);
    nextDelayMs = processed.nextDelayMs;
    if (processed.hasFailures) tell(FIRE_FAILED);
    const { allStored, unprinted } = await storePrints(run, processed);
    if (life.aborted) return nextDelayMs;
    if (!allStored) tell(SYNC_FAILED);
    tellOfUnprinted(unprinted);
    await printAndAcknowledge(run, processed.deviceKey);
    if (allStored && !processed.hasFailures) endProblem(TITLE);
  } catch (error) {
    if (isConnectionError(error)) checkPosConnection();
    else tell(SYNC_FAILED);
  }
  return nextDelayMs;
}
