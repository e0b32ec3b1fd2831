import { foregroundTask } from '@/app/backend/foregroundTask';
import type { Unsubscribe } from '@/lib/listeners';
import { queuePayLaterPrints } from '@/order/data/desk/payLaterPrints';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { unpaidOrderOf } from '../../model/checkoutRow';
import { checkoutDocument } from '../../model/paymentDocuments';
import { announceLatePayment, queuePaymentPrints } from '../paymentPrints';
import { loadCheckoutOutcome } from './checkoutOutcome';
import {
  type CheckoutRecord,
  forgetCheckout,
  isStillUnanswered,
  unansweredCheckouts,
} from './checkoutRecords';

export const SETTLE_PAUSE_MS = 5_000;
/** A request that timed out may still arrive, but not after this long. */
export const LATEST_ARRIVAL_MS = 5 * 60_000;

async function recoverPayment(snapshot: OrderPrintSnapshot, payment: CheckoutPayment) {
  await queuePaymentPrints({
    ...payment,
    receiptPrint: checkoutDocument('receipt', snapshot, payment),
    kitchenPrint: checkoutDocument('kitchen', snapshot, payment),
  });
  announceLatePayment(snapshot, payment);
}

async function settle(record: CheckoutRecord, life: AbortSignal) {
  const { snapshot, sentAt } = record;
  const outcome = await loadCheckoutOutcome(snapshot.restaurantId, snapshot.tabId, life);
  if (!(await isStillUnanswered(record))) return;
  if (outcome.state === 'open' && Date.now() - sentAt < LATEST_ARRIVAL_MS) return;

  if (outcome.state === 'paid') await recoverPayment(snapshot, outcome.payment);
  if (outcome.state === 'unpaid') await queuePayLaterPrints(snapshot, unpaidOrderOf(outcome.order));
  await forgetCheckout(snapshot);
}

/**
 * Asks what became of each checkout that went unanswered, and prints those that did go through. It never charges
 * anything. Staff may press again meanwhile: an order's prints are queued once, whoever asks.
 */
export function watchUnansweredCheckouts(restaurantId: string): Unsubscribe {
  const task = foregroundTask(async (life) => {
    const records = await unansweredCheckouts(restaurantId);
    await Promise.all(records.map((record) => settle(record, life)));
  }, SETTLE_PAUSE_MS);
  task.start();
  return task.stop;
}
