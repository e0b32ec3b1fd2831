import { checkPosConnection, isPosOffline } from '@/app/backend/posConnection';
import type { KitchenFeed } from '@/kitchen/model/kitchenFeed';
import { errorMessage } from '@/lib/errors';
import { hasPassed } from '@/lib/hasPassed';
import { type LooseRecord, object, text, wholeNumber } from '@/lib/looseValues';
import { isConnectionError } from '@/lib/posErrorMessages';
import { isAppActive } from '@/platform/appState';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import { automaticOnlineDocument } from '../../model/documents/onlineOrderDocument';
import type { PrintDocument } from '../../model/documents/printDocument';
import { CLAIMED_ELSEWHERE, hasFailed } from '../../model/jobs/printJob';
import { enqueueDocuments } from '../jobs/enqueue';
import { printDocument } from '../printDocuments';
import { getDocumentProfiles } from '../printers/printerRoles';
import { resumeOnlinePrint, resumeQueuedOnlinePrints } from '../resumePrints';
import {
  canPrint,
  HEAD_START_MS,
  ONLINE_PRINTS,
  type PrintNotify,
  reportBackgroundPrintResult,
  showPrintTrouble,
} from '../sender/backgroundNotices';
import type { OnClaimed } from '../sender/claimOnlineOrder';
import { isSetUpElsewhere } from '../sync/printerBackup';
import { hasPaymentTicket, storeTicketInTurn } from '../ticketPrintOutbox';
import { listOnlineReceipts } from './onlineReceiptRequest';

export interface OnlinePrinting {
  restaurantId: string;
  isTest: boolean;
  signal: AbortSignal;
  onClaimed: OnClaimed;
  /** Hears why orders cannot be had or prepared, or the empty text once all is well. */
  onStatus(status: string): void;
  /** Since when no pass has been able to ask for orders, though the device seemed to be online. */
  unheardSince?: number;
  /** The orders that staff have been told to see to. */
  unseen?: ReadonlySet<string>;
}

/** By then a device without a connection knows so, and shows it. */
const TELL_AFTER_MS = 30_000;
export const DISCONNECTED = 'Online printing disconnected. Retrying automatically.';

const UNSEEN_AFTER_MS = 2 * 60_000;

const leftToOthersAt = new Map<string, number>();

/**
 * One device prints all of an order. So one without a printer for it leaves it alone, and one without a kitchen printer
 * that works lets the others go first.
 */
async function isLeftToOthers(orderId: string, ticket: PrintDocument, customerCopy: PrintDocument) {
  const [forTicket, forCopy] = await Promise.all([
    getDocumentProfiles(ticket),
    getDocumentProfiles(customerCopy),
  ]);
  const hasPrinter = forTicket.length + forCopy.length > 0;
  if (hasPrinter && (await canPrint(ticket))) return false;
  const since = leftToOthersAt.get(orderId) ?? Date.now();
  leftToOthersAt.set(orderId, since);
  return !hasPrinter || !hasPassed(since, HEAD_START_MS);
}

const nameOf = (order: LooseRecord) =>
  `Online order #${wholeNumber(order.daily_order_number) ?? text(order.order_number)}`;

/** The one tablet that prints online orders, and sounds for them, may be broken or have an empty battery. */
async function isUnseen(order: LooseRecord, ticket: PrintDocument) {
  const since = leftToOthersAt.get(text(order.id)) ?? Date.now();
  return order.status !== 'accepted' && hasPassed(since, UNSEEN_AFTER_MS) && isSetUpElsewhere(ticket);
}

/** Tells of each order once, and only until somebody has seen to it. */
function tellOfUnseen(printing: OnlinePrinting, orders: readonly LooseRecord[]) {
  const unseen = new Set(orders.map(nameOf));
  const told = printing.unseen ?? new Set();
  withdraw(...[...told].filter((name) => !unseen.has(name)));
  const message = 'It has been neither printed nor accepted. Find it on Expedite.';
  for (const title of unseen)
    if (!told.has(title)) showNotices([{ kind: 'error', lasting: true, title, message }]);
  printing.unseen = unseen;
}

/** Answers whether staff have to see to the order themselves. */
async function printOrder(
  order: LooseRecord,
  feed: KitchenFeed,
  { restaurantId, signal, onClaimed }: OnlinePrinting,
  notify: PrintNotify,
) {
  if (order.must_be_accepted) return true;
  const ticket = automaticOnlineDocument(order, feed);
  const customerCopy = automaticOnlineDocument(order, feed, 'receipt');
  const orderId = text(order.id);
  if (await isLeftToOthers(orderId, ticket, customerCopy)) return isUnseen(order, ticket);
  if (signal.aborted) return false;
  const mayHaveTicket = ticket.checkout?.order.mayBeSecondTicket;
  const resumed = await resumeOnlinePrint(restaurantId, orderId, onClaimed, mayHaveTicket);
  const store = async () =>
    (await hasPaymentTicket(restaurantId, orderId)) ? null : enqueueDocuments(ticket, [customerCopy]);
  if (!resumed && !(await storeTicketInTurn(store))) return false;
  const { jobs } = resumed ?? (await printDocument(ticket, onClaimed, [customerCopy], false));
  // After a lost claim it is this one's turn: the winner may have no printer that works either, and asks as often.
  if (jobs.some(({ error }) => error !== CLAIMED_ELSEWHERE)) leftToOthersAt.delete(orderId);
  // An order is listed for a while after it has printed, which says nothing of its printer now.
  for (const job of jobs.filter(hasFailed)) await reportBackgroundPrintResult(job, notify);
  return false;
}

/**
 * Sends this device's unsent online jobs, and prints the orders that the web API lists for it: all side by side, as a
 * printer that does not answer should hold up only its own.
 */
export async function onlinePrintPass(printing: OnlinePrinting): Promise<void> {
  const { restaurantId, isTest, signal, onClaimed } = printing;
  const isStopped = () => signal.aborted || !isAppActive();
  const publish = (status: string) => void (signal.aborted || printing.onStatus(status));
  const notify = (message: string) =>
    signal.aborted || showPrintTrouble('Online printing', message, ONLINE_PRINTS);
  if (isStopped()) return;
  try {
    const resumed = resumeQueuedOnlinePrints(restaurantId, isTest, onClaimed, isStopped, notify);
    if (isPosOffline()) {
      printing.unheardSince = undefined;
      return void (await resumed);
    }

    const problems = new Set<string>();
    const listed = listOnlineReceipts(restaurantId, isTest, signal).then((feed) =>
      Promise.all(
        feed.orders.map((order) =>
          printOrder(order, feed, printing, notify).then(
            (isLeftToStaff) => (isLeftToStaff ? [order] : []),
            (error) => {
              problems.add(errorMessage(error, 'An online receipt could not be prepared.'));
              return [];
            },
          ),
        ),
      ),
    );
    const [unseen] = await Promise.all([listed, resumed]);
    printing.unheardSince = undefined;
    if (!signal.aborted) tellOfUnseen(printing, unseen.flat());
    publish([...problems].join(' '));
  } catch (error) {
    // A server that is in trouble or too busy passes as an outage does.
    const { status } = object(error);
    const isOutage = isConnectionError(error) || status === 429 || Number(status) >= 500;
    if (!isOutage) return publish(errorMessage(error, DISCONNECTED));
    checkPosConnection();
    printing.unheardSince ??= Date.now();
    if (!isPosOffline() && hasPassed(printing.unheardSince, TELL_AFTER_MS)) publish(DISCONNECTED);
  }
}
