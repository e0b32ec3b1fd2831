import { problemSentence } from '@/lib/posErrorMessages';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { Restaurant } from '@/session/model/account';
import type { StaffMember } from '@/session/model/register';
import type { Tab } from '@/tabs/model/tab';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { printingWarning, withDocuments } from '../../model/paymentDocuments';
import { printAfterPaint } from '../paymentPrints';
import { completePosPayment, submitPosPayLater, type TabCharge, type Tender } from '../posPayments';
import { queuePayLaterPrints, reportPayLaterPrint } from './payLaterPrints';
import { checkoutOf, unsettledCheckouts } from './unsettledCheckouts';

/** An order frozen for printing, or why it could not be. That stops no payment. */
export type PrintCapture = { snapshot: OrderPrintSnapshot } | { problem: unknown };

/** A draft that has been saved, and is now to be charged or sent unpaid. Its tab holds the total on the screen. */
export type TabCheckout = { restaurant: Restaurant; staff: StaffMember; tab: Tab; capture: PrintCapture };

const chargeOf = ({ restaurant, staff, tab }: TabCheckout): TabCharge => ({
  restaurantId: restaurant.id,
  staffId: staff.id,
  tabId: tab.id,
  shownTotalMinor: tab.totalAmount,
});

function withPrints(payment: CheckoutPayment, capture: PrintCapture): CheckoutPayment {
  if ('problem' in capture) {
    const reason = problemSentence(capture.problem, 'Unknown error');
    return { ...payment, printWarning: `Printing could not capture this order: ${reason}` };
  }
  try {
    return withDocuments(payment, capture.snapshot, true);
  } catch (error) {
    return { ...payment, printWarning: printingWarning(error) };
  }
}

/** Charges the draft and prints it. Once the backend has taken the payment, whatever goes wrong is only a warning. */
export async function payTab(checkout: TabCheckout, tender: Tender): Promise<CheckoutPayment> {
  const owed = checkoutOf(checkout, checkout.tab);
  const charge = { ...chargeOf(checkout), ...tender };
  const answer = await unsettledCheckouts.send(owed, () => completePosPayment(charge));
  const staffName = answer.staffName.trim() || owed.staffName;
  const payment = withPrints({ ...answer, staffName }, checkout.capture);
  void printAfterPaint(payment, (print) => unsettledCheckouts.discharge(owed, print));
  return payment;
}

/** Sends the draft to the kitchen unpaid, and prints it. Printing never fails the order. */
export async function sendTabUnpaid(checkout: TabCheckout): Promise<CheckoutPayment> {
  const { capture } = checkout;
  const owed = { ...checkoutOf(checkout, checkout.tab), isForLater: true };
  const order = await unsettledCheckouts.send(owed, () => submitPosPayLater(chargeOf(checkout)));
  const problem = await unsettledCheckouts.discharge(owed, async () => {
    if ('snapshot' in capture) return queuePayLaterPrints(capture.snapshot, order);
    throw new Error(problemSentence(capture.problem, 'The print snapshot could not be prepared.'));
  });
  if (problem) reportPayLaterPrint(order.orderNumber, problem);
  return order;
}
