import { getPosDeviceId } from '@/backend/deviceId';
import { READS_IN_A_ROW_MS, readWithDeadline } from '@/backend/readWithDeadline';
import { backendNow } from '@/lib/backendTime';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { Unsubscribe } from '@/lib/listeners';
import { text } from '@/lib/looseValues';
import { atCurrentTable } from '@/printing/data/atCurrentTable';
import { loadOrderLookups } from '@/printing/data/orders/storedOrders';
import { storedOrderSnapshot } from '@/printing/model/documents/onlineOrderDocument';
import { onlineOrderPayment } from '@/printing/model/documents/onlineOrderPayment';
import type { Restaurant } from '@/session/model/account';
import type { StaffMember } from '@/session/model/register';
import { isUnpaid, wasPaidAt } from '@/tabs/model/placedOrder';
import type { Tab } from '@/tabs/model/tab';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { withDocuments } from '../../model/paymentDocuments';
import { createOwedPrints, mayStillArrive, type Owed, type Settlement, type TellOnce } from '../owedPrints';
import {
  announceLateOrder,
  announceLatePayment,
  announceLostOrder,
  announceLostPayment,
} from '../paymentNotices';
import { queuePaymentPrints } from '../paymentPrints';
import { loadTabOutcome } from '../placedOrders';
import { queuePayLaterPrints, reportPayLaterPrint } from './payLaterPrints';

/** A cash, card or "Pay later" request at the counter, from before it leaves until its prints are queued. */
export type UnsettledCheckout = Owed & {
  /** The tab or, of an order that was placed online, the order. */
  id: string;
  /** What staff know the order as. */
  title: string;
  /** What its guest was asked for. */
  amount: string;
  staffName: string;
  merchantAddress?: string;
  /** The kitchen had its ticket before. */
  isInKitchen?: boolean;
  /** It only sends the order to the kitchen. */
  isForLater?: boolean;
  sentAt: number;
};

export const unsettledCheckouts = createOwedPrints<UnsettledCheckout>({
  keyPrefix: 'korvel.unsettled-checkouts.v1',
  // An order whose "Pay later" went unheard still owes its ticket once staff have taken the money for it.
  idOf: ({ id, isForLater }) => (isForLater ? `later:${id}` : id),
  isValid: ({ id, sentAt }) => typeof id === 'string' && typeof sentAt === 'number',
});

/** The record of a request that is about to leave. */
export const checkoutOf = (
  { restaurant, staff }: { restaurant: Restaurant; staff: StaffMember },
  tab: Tab,
  orderId = '',
): UnsettledCheckout => ({
  restaurantId: restaurant.id,
  id: tab.id || orderId,
  title: posTabTitle(tab),
  amount: formatMinorCurrency(tab.totalAmount, tab.currency),
  staffName: staff.fullName,
  merchantAddress: restaurant.address,
  sentAt: backendNow(),
});

/** Nothing to print, and nothing that staff do not know. */
const FORGET: Settlement = {};

async function ask(
  checkout: UnsettledCheckout,
  signal: AbortSignal,
  tellOnce: TellOnce,
): Promise<Settlement | null> {
  const { restaurantId, id, title, amount, staffName, merchantAddress, isInKitchen, isForLater } = checkout;
  const isEarly = mayStillArrive(checkout.sentAt);
  const outcome = await loadTabOutcome(restaurantId, id, signal);
  if (outcome.state === 'cancelled') return FORGET;
  const isOpen = outcome.state === 'draft' || (!isForLater && isUnpaid(outcome.order));
  if (isOpen) {
    const bill = { name: title, ticketIds: [id] };
    const isTold = isForLater || tellOnce(() => announceLostPayment(bill, amount));
    if (isEarly || !isTold) return null;
    return isForLater ? { tell: () => announceLostOrder(bill) } : FORGET;
  }

  const { order } = outcome;
  const awaitsPayment = isUnpaid(order);
  // Staff whose till is offline go to the next one, which then has printed.
  if (!awaitsPayment && !wasPaidAt(await getPosDeviceId(), order)) return FORGET;
  const lookups = await loadOrderLookups(restaurantId, [order], signal);
  const placed = storedOrderSnapshot(order, lookups, { staffName, merchantAddress });
  const snapshot = await atCurrentTable({ ...placed, tabId: text(order.pos_tab_id) }, signal);
  const payment = onlineOrderPayment(order, staffName);
  const name = `Order ${payment.orderNumber} (${title})`;
  if (!isForLater)
    return {
      print: () => queuePaymentPrints(withDocuments(payment, snapshot, !isInKitchen)),
      tell: (problem) => announceLatePayment(`${name} is paid and in the kitchen.`, problem, [id]),
    };
  return {
    print: () => queuePayLaterPrints(snapshot, payment, awaitsPayment),
    tell(problem) {
      if (awaitsPayment) announceLateOrder(id, name);
      if (problem) reportPayLaterPrint(payment.orderNumber, problem);
    },
  };
}

/** Prints and announces the checkouts that went through unheard. */
export const watchUnansweredCheckouts = (restaurantId: string): Unsubscribe =>
  unsettledCheckouts.watch(restaurantId, (checkout, life, tellOnce) =>
    readWithDeadline((signal) => ask(checkout, signal, tellOnce), life, READS_IN_A_ROW_MS),
  );
