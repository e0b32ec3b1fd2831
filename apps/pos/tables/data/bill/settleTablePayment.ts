import { unlessRefused } from '@/backend/rpc';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { Unsubscribe } from '@/lib/listeners';
import { mayStillArrive, type Settlement, type TellOnce } from '@/payments/data/owedPrints';
import { announceLatePayment, announceLostPayment } from '@/payments/data/paymentNotices';
import { queuePaymentPrints } from '@/payments/data/paymentPrints';
import { isBillDue } from '@/payments/data/placedOrders';
import { namedBillOf } from './tableCheckout';
import { loadTablePrints, sendTablePayment, type UnsettledTable, unsettledTables } from './tablePayment';

async function ask(table: UnsettledTable, life: AbortSignal, tellOnce: TellOnce): Promise<Settlement | null> {
  const { restaurantId, bill, requestId, tender, sentAt } = table;
  const { totalAmount, currency } = bill.tab;
  const named = namedBillOf(bill);
  const isEarly = mayStillArrive(sentAt);
  if (await isBillDue(restaurantId, named.ticketIds, life)) {
    const isTold = tellOnce(() => announceLostPayment(named, formatMinorCurrency(totalAmount, currency)));
    return isEarly || !isTold ? null : {};
  }
  // Now the same request is answered with the payment that it made, or refused, and can charge nothing.
  const paid = await sendTablePayment(bill, requestId, tender).catch(unlessRefused);
  if (!paid) return {};
  const withPrints = await loadTablePrints(bill, paid);
  // With its amount, since others may be sitting there by now who have yet to pay.
  const amount = formatMinorCurrency(paid.payment.chargeAmountMinor, paid.payment.currency);
  return {
    print: () => queuePaymentPrints(withPrints()),
    tell: (problem) =>
      announceLatePayment(`The bill of ${amount} at ${named.name} is paid.`, problem, named.ticketIds),
  };
}

/** Prints the table payments that went through unheard, or whose orders could not be read at the time. */
export const watchUnansweredTablePayments = (restaurantId: string): Unsubscribe =>
  unsettledTables.watch(restaurantId, ask);
