import { getPosDeviceId } from '@/app/backend/deviceId';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import type { Restaurant } from '@/app/session/model/account';
import type { StaffMember } from '@/app/session/model/register';
import { backendNow } from '@/lib/backendTime';
import { problemSentence } from '@/lib/posErrorMessages';
import type { Tab } from '@/order/model/tab';
import { posTabTitle } from '@/order/model/tabTitles';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { printingWarning, withDocuments } from '../../model/paymentDocuments';
import { wasPlacedBy } from '../../model/placedOrder';
import { printAfterPaint } from '../paymentPrints';
import { loadTabOutcome } from '../placedOrders';
import { completePosPayment, submitPosPayLater, type TabCharge, type Tender } from '../posPayments';
import { queuePayLaterPrints, reportPayLaterPrint } from './payLaterPrints';
import { type UnsettledCheckout, unsettledCheckouts } from './unsettledCheckouts';

/** The confirmation is waiting for this. */
const TIMER_CHECK_MS = 5_000;

/** An order frozen for printing, or why it could not be. That stops no payment. */
export type PrintCapture = { snapshot: OrderPrintSnapshot } | { problem: unknown };

/** A draft that has been saved, and is now to be charged or sent unpaid. Its tab holds the total on the screen. */
export type TabCheckout = { restaurant: Restaurant; staff: StaffMember; tab: Tab; capture: PrintCapture };

/** A timer that runs out during the checkout prints the kitchen's ticket itself. Null when nobody can say. */
async function needsTicket({ restaurant, tab }: TabCheckout): Promise<boolean | null> {
  if (!tab.fireScheduledAt) return true;
  return readWithDeadline(
    async (signal) => {
      const outcome = await loadTabOutcome(restaurant.id, tab.id, signal);
      return outcome.state !== 'placed' || wasPlacedBy(await getPosDeviceId(), outcome.order);
    },
    undefined,
    TIMER_CHECK_MS,
  ).catch(() => null);
}

/** In doubt, two tickets are better than none, and this one says that there may be another. */
const marked = (capture: PrintCapture): PrintCapture =>
  'snapshot' in capture ? { snapshot: { ...capture.snapshot, mayBeSecondTicket: true } } : capture;

/** How an order at the counter is sent off. */
export type SendOff = Tender['method'] | 'pay later';

const recordOf = (
  { restaurant, staff, tab }: Omit<TabCheckout, 'capture'>,
  sendOff: SendOff,
): UnsettledCheckout => ({
  restaurantId: restaurant.id,
  charged: { tabId: tab.id },
  title: posTabTitle(tab),
  staffName: staff.fullName,
  merchantAddress: restaurant.address,
  shownTotalMinor: tab.totalAmount,
  sentAt: backendNow(),
  isForLater: sendOff === 'pay later',
});

/**
 * Everything from the press on. The checks before a payment can keep it from leaving, and by then staff may have
 * charged a card.
 */
export function whileOnRecord<Answer>(
  shown: Omit<TabCheckout, 'capture'>,
  sendOff: SendOff,
  submitting: () => Promise<Answer>,
): Promise<Answer> {
  return unsettledCheckouts.send(recordOf(shown, sendOff), submitting);
}

async function submit(
  checkout: TabCheckout,
  sendOff: SendOff,
  request: (charge: TabCharge) => Promise<CheckoutPayment>,
) {
  const { restaurant, staff, tab, capture } = checkout;
  const owed = { ...recordOf(checkout, sendOff), ...('snapshot' in capture && capture) };
  const charge = {
    restaurantId: restaurant.id,
    staffId: staff.id,
    tabId: tab.id,
    shownTotalMinor: tab.totalAmount,
    isDraft: true,
  };
  const answer = await unsettledCheckouts.send(owed, () => request(charge));
  const isNeeded = await needsTicket(checkout);
  return {
    owed,
    answer,
    withTicket: isNeeded !== false,
    printed: isNeeded === null ? marked(capture) : capture,
  };
}

function withPrints(payment: CheckoutPayment, capture: PrintCapture, withTicket: boolean): CheckoutPayment {
  if ('problem' in capture) {
    const reason = problemSentence(capture.problem, 'Unknown error');
    return { ...payment, printWarning: `Printing could not capture this order: ${reason}` };
  }
  try {
    return withDocuments(payment, capture.snapshot, withTicket);
  } catch (error) {
    return { ...payment, printWarning: printingWarning(error) };
  }
}

/** Charges the draft and prints it. Once the backend has taken the payment, whatever goes wrong is only a warning. */
export async function payTab(checkout: TabCheckout, tender: Tender): Promise<CheckoutPayment> {
  const pay = (charge: TabCharge) => completePosPayment({ ...charge, ...tender });
  const { owed, answer, withTicket, printed } = await submit(checkout, tender.method, pay);
  const staffName = answer.staffName.trim() || owed.staffName;
  const payment = withPrints({ ...answer, staffName }, printed, withTicket);
  void printAfterPaint(payment, (print) => unsettledCheckouts.discharge(owed, print));
  return payment;
}

/** Sends the draft to the kitchen unpaid, and prints it. Printing never fails the order. */
export async function sendTabUnpaid(checkout: TabCheckout): Promise<CheckoutPayment> {
  const { owed, answer: order, withTicket, printed } = await submit(checkout, 'pay later', submitPosPayLater);
  const problem = await unsettledCheckouts.discharge(owed, async () => {
    if ('snapshot' in printed) return queuePayLaterPrints(printed.snapshot, order, withTicket);
    const reason = problemSentence(printed.problem, 'The print snapshot could not be prepared.');
    reportPayLaterPrint(order.orderNumber, reason);
  });
  if (problem) reportPayLaterPrint(order.orderNumber, problem);
  return order;
}
