import { READS_IN_A_ROW_MS, readWithDeadline } from '@/app/backend/readWithDeadline';
import { callRpc } from '@/app/backend/rpc';
import { isConnectionError } from '@/lib/posErrorMessages';
import { loadOrderLookups } from '@/printing/data/orders/storedOrders';
import { getDocumentProfiles } from '@/printing/data/printers/printerRoles';
import { hasFiredOrOnlineTicket } from '@/printing/data/ticketPrintOutbox';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { secondTicket } from '@/printing/model/documents/reprintDocument';
import { atCurrentTable } from '@/tabs/data/atCurrentTable';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { withDocuments } from '../../model/paymentDocuments';
import type { IssuedLink } from '../../model/pendingLinkPayment';
import { placedOrderSnapshot } from '../../model/placedOrderSnapshot';
import { queuePaymentPrints } from '../paymentPrints';
import { loadOrderOutcome } from '../placedOrders';
import { loadPosPaymentLinkConfirmation } from '../posPayments';

/** A ticket is waiting for this. */
const CLAIM_DEADLINE_MS = 5_000;

/** What the customer bought. A dropped connection is worth another try; else the link's own snapshot has to do. */
async function boughtSnapshot(
  { restaurantId, printSnapshot }: IssuedLink,
  orderId: string,
  signal: AbortSignal,
) {
  try {
    const outcome = await loadOrderOutcome(restaurantId, orderId, signal);
    if (outcome.state !== 'placed') return printSnapshot;
    const lookups = await loadOrderLookups(restaurantId, [outcome.order], signal);
    return placedOrderSnapshot(printSnapshot, outcome.order, lookups);
  } catch (error) {
    if (isConnectionError(error)) throw error;
    return printSnapshot;
  }
}

/**
 * Two registers can each have sent the link, and the first to ask prints its ticket. One that would not print it by
 * itself does not ask, and one that gets no answer prints what may be the second.
 */
async function claimedTicket({ restaurantId, tab }: IssuedLink, ticket: PrintDocument) {
  if (!(await getDocumentProfiles(ticket)).some(({ autoPrint }) => autoPrint)) return ticket;
  const params = { p_restaurant_id: restaurantId, p_tab_id: tab.id };
  const call = (signal: AbortSignal) => callRpc('claim_pos_link_ticket', params, signal);
  const claim = () => readWithDeadline(call, undefined, CLAIM_DEADLINE_MS);
  try {
    return (await claim().catch(claim)) === false ? undefined : ticket;
  } catch (error) {
    return isConnectionError(error) ? secondTicket(ticket) : ticket;
  }
}

async function readPaidLink(link: IssuedLink, signal: AbortSignal) {
  const { tab, staffName } = link;
  const confirmed = await loadPosPaymentLinkConfirmation(tab.id, staffName, signal);
  const snapshot = await atCurrentTable(await boughtSnapshot(link, confirmed.orderId, signal), signal);
  // One that was taken back from the kitchen has become another order with its payment.
  const wasInKitchen = tab.deferredOrderId === confirmed.orderId;
  const payment: CheckoutPayment = { ...confirmed };

  async function print() {
    const { kitchenPrint } = Object.assign(payment, withDocuments(confirmed, snapshot, !wasInKitchen));
    // One that is here already may have been left to another tablet's printer, which a claim would take back.
    const isHere = kitchenPrint && (await hasFiredOrOnlineTicket(link.restaurantId, confirmed.orderId));
    const ticket = kitchenPrint && !isHere ? await claimedTicket(link, kitchenPrint) : undefined;
    await queuePaymentPrints({ ...payment, kitchenPrint: ticket });
  }
  return { payment, print };
}

/** Loads a paid link's payment. `print` adds its documents to that, and queues them. */
export const loadPaidLink = (link: IssuedLink, life: AbortSignal) =>
  readWithDeadline((signal) => readPaidLink(link, signal), life, READS_IN_A_ROW_MS);
