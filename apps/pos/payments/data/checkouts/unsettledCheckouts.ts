import { getPosDeviceId } from '@/app/backend/deviceId';
import { READS_IN_A_ROW_MS, readWithDeadline } from '@/app/backend/readWithDeadline';
import type { Unsubscribe } from '@/lib/listeners';
import { type LooseRecord, object, text } from '@/lib/looseValues';
import { loadOrderLookups } from '@/printing/data/orders/storedOrders';
import { onlineOrderSnapshot } from '@/printing/model/documents/onlineOrderDocument';
import { type FeedLookups, integer } from '@/printing/model/documents/onlineOrderItems';
import { onlineOrderPayment } from '@/printing/model/documents/onlineOrderPayment';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { atCurrentTable } from '@/tabs/data/atCurrentTable';
import { withDocuments } from '../../model/paymentDocuments';
import { isUnpaid, wasPaidAt, wasPaidElsewhere, wasPlacedBy } from '../../model/placedOrder';
import { placedOrderSnapshot } from '../../model/placedOrderSnapshot';
import { createOwedPrints, mayStillArrive, type Owed, type Settlement } from '../owedPrints';
import {
  announceLateOrder,
  announceLatePayment,
  announceLostOrder,
  announceLostPayment,
  warnOfOtherAmount,
} from '../paymentNotices';
import { queuePaymentPrints } from '../paymentPrints';
import { loadOrderOutcome, loadTabOutcome } from '../placedOrders';
import { queuePayLaterPrints, reportPayLaterPrint } from './payLaterPrints';

/** A cash, card or "Pay later" request at the counter, from before it leaves until its prints are queued. */
export type UnsettledCheckout = Owed & {
  /** A draft's tab, or an order that was in the kitchen already. */
  charged: { tabId: string } | { orderId: string };
  /** What staff know the order as. */
  title: string;
  staffName: string;
  merchantAddress?: string;
  /** Absent when the order could not be frozen for printing. */
  snapshot?: OrderPrintSnapshot;
  /** Of a draft, which could still change: the total on the screen. */
  shownTotalMinor?: number;
  /** It only sends the order to the kitchen. */
  isForLater?: boolean;
  /** The order's receipt came out with its table's. */
  receiptPrinted?: true;
  sentAt: number;
};

const idOf = ({ charged }: UnsettledCheckout) => ('tabId' in charged ? charged.tabId : charged.orderId);

/** The bill that notices tell of: the tab, before and after it goes to the kitchen. Only an online order has none. */
export const billIdOf = (checkout: UnsettledCheckout) => checkout.snapshot?.tabId || idOf(checkout);

export const UNREADABLE_PAYMENTS = {
  title: 'Unconfirmed payments could not be read',
  message:
    'A payment may have gone through without printing. Check Transactions and Expedite before charging an order again.',
};

export const unsettledCheckouts = createOwedPrints<UnsettledCheckout>({
  keyPrefix: 'korvel.unsettled-checkouts.v1',
  idOf,
  isValid: ({ charged, sentAt }) => typeof charged === 'object' && !!charged && typeof sentAt === 'number',
  upgrade({ snapshot }) {
    const { tabId, tabLabel, staffName } = object(snapshot);
    if (typeof tabId !== 'string') return {};
    return { charged: { tabId }, title: text(tabLabel), staffName: text(staffName) };
  },
  unreadable: UNREADABLE_PAYMENTS,
});

/**
 * A ticket has been paid and printed with its whole table, which no unanswered try to pay it alone has done. If a try
 * sent it to the kitchen all the same, that still owes the kitchen's copy. Never fails: records are not worth a payment.
 */
export async function leaveReceiptToTable(restaurantId: string, tabId: string, wasInKitchen: boolean) {
  const { list, change } = unsettledCheckouts;
  try {
    for (const checkout of await list(restaurantId)) {
      if (billIdOf(checkout) !== tabId) continue;
      const owesTicket = wasInKitchen && 'tabId' in checkout.charged;
      await change(restaurantId, idOf(checkout), (owed) =>
        owed && owesTicket ? { ...owed, receiptPrinted: true } : undefined,
      );
    }
  } catch (error) {
    console.warn('[Checkout] Could not settle a table’s ticket', error);
  }
}

/** The tabs that staff have been told went through, in this run. */
const recoveredIds = new Set<string>();

type Share = { order: LooseRecord; placed: boolean; paid: boolean };

async function outcomeOf({ restaurantId, charged, snapshot }: UnsettledCheckout, signal: AbortSignal) {
  if ('tabId' in charged) return loadTabOutcome(restaurantId, charged.tabId, signal);
  const outcome = await loadOrderOutcome(restaurantId, charged.orderId, signal);
  // A ticket that was unfired at the last moment is placed anew by its payment.
  const isUnfired = outcome.state === 'cancelled' && snapshot?.tabId;
  return isUnfired ? loadTabOutcome(restaurantId, snapshot.tabId, signal) : outcome;
}

/** Whether the request was to make this order, and not to collect one that was in the kitchen already. */
const isNew = ({ charged }: UnsettledCheckout, order: LooseRecord) =>
  'tabId' in charged || order.id !== charged.orderId;

/** What this device's request did to the order: nothing so far, or nothing because the order has ended without it. */
async function shareOf(
  checkout: UnsettledCheckout,
  signal: AbortSignal,
): Promise<Share | 'none yet' | 'ended'> {
  const outcome = await outcomeOf(checkout, signal);
  if (outcome.state !== 'placed') return outcome.state === 'draft' ? 'none yet' : 'ended';
  const { order } = outcome;
  const deviceId = await getPosDeviceId();
  const placed = isNew(checkout, order) && wasPlacedBy(deviceId, order);
  const paid = !checkout.receiptPrinted && wasPaidAt(deviceId, order);
  if (placed || paid) return { order, placed, paid };
  return isUnpaid(order) && !checkout.isForLater ? 'none yet' : 'ended';
}

/** From the order as it was placed: a request that arrives late charges whatever the draft has become by then. */
async function printShare(checkout: UnsettledCheckout, { order, placed, paid }: Share, lookups: FeedLookups) {
  const { staffName, merchantAddress } = checkout;
  const frozen = checkout.snapshot ?? onlineOrderSnapshot(order, lookups, { staffName, merchantAddress });
  const snapshot = isNew(checkout, order)
    ? await atCurrentTable(placedOrderSnapshot(frozen, order, lookups))
    : frozen;
  const payment = onlineOrderPayment(order, staffName);
  if (isUnpaid(order)) return queuePayLaterPrints(snapshot, payment, true);
  const prints = withDocuments(payment, snapshot, placed);
  return queuePaymentPrints(paid ? prints : { ...prints, receiptPrint: undefined });
}

/** Whether a payment of the tab's whole table is still waiting for its answer. */
type MayBePaidWithTable = (restaurantId: string, tabId: string) => Promise<boolean>;

async function ask(
  checkout: UnsettledCheckout,
  signal: AbortSignal,
  mayBePaidWithTable: MayBePaidWithTable,
): Promise<Settlement | null> {
  const isEarly = mayStillArrive(checkout.sentAt);
  const share = await shareOf(checkout, signal);
  if (share === 'none yet' && isEarly) return null;
  if (typeof share === 'string') {
    if (checkout.receiptPrinted || (checkout.isForLater && share === 'ended')) return {};
    const tellOfLoss = checkout.isForLater ? announceLostOrder : announceLostPayment;
    return { tell: () => tellOfLoss(billIdOf(checkout), checkout.title) };
  }

  const { order } = share;
  // The table's payment then prints its receipt, and says so here.
  if (share.paid && (await mayBePaidWithTable(checkout.restaurantId, text(order.pos_tab_id)))) return null;
  const lookups = await loadOrderLookups(checkout.restaurantId, [order], signal);
  const orderNumber = text(order.order_number);
  const chargedMinor = integer(order.customer_total_amount) - integer(order.tip_amount);
  const name = `Order ${orderNumber} (${checkout.title})`;
  // Where the backend has no column for the device, the payment may have been another till's.
  const isInDoubt = wasPaidElsewhere(await getPosDeviceId(), order);
  const advice = isInDoubt ? ' If it was paid twice, refund one payment.' : '';
  return {
    print() {
      recoveredIds.add(idOf(checkout));
      return printShare(checkout, share, lookups);
    },
    tell(problem) {
      warnOfOtherAmount(
        orderNumber,
        text(order.currency),
        chargedMinor,
        checkout.shownTotalMinor ?? chargedMinor,
      );
      if (share.paid)
        return announceLatePayment(
          `${name} is paid and in the kitchen.${advice}`,
          problem,
          billIdOf(checkout),
        );
      announceLateOrder(name);
      if (problem) reportPayLaterPrint(orderNumber, problem);
    },
  };
}

/** Prints and announces the checkouts that went through unheard. */
export const watchUnansweredCheckouts = (
  restaurantId: string,
  mayBePaidWithTable: MayBePaidWithTable = async () => false,
): Unsubscribe =>
  unsettledCheckouts.watch(restaurantId, (checkout, life) =>
    readWithDeadline((signal) => ask(checkout, signal, mayBePaidWithTable), life, READS_IN_A_ROW_MS),
  );

/** Whether a tab that has closed did so by this device's unanswered checkout, which has a notice of its own. */
export async function wentThroughUnheard(restaurantId: string, tabId: string): Promise<boolean> {
  const records = await unsettledCheckouts.list(restaurantId).catch(() => []);
  const checkout = records.find((each) => idOf(each) === tabId);
  if (!checkout) return recoveredIds.has(tabId);
  return readWithDeadline((signal) => shareOf(checkout, signal)).then(
    (share) => typeof share !== 'string',
    () => true,
  );
}
