import { isRefusal } from '@/app/backend/rpc';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { Unsubscribe } from '@/lib/listeners';
import { mayStillArrive, type Settlement } from '@/payments/data/owedPrints';
import { announceLatePayment, announceLostPayment } from '@/payments/data/paymentNotices';
import { queuePaymentPrints } from '@/payments/data/paymentPrints';
import { isBillDue } from '@/payments/data/placedOrders';
import { namedBillOf, tabIdsOf } from './tableCheckout';
import { loadTablePrints, sendTablePayment, type UnsettledTable, unsettledTables } from './tablePayment';

/** Once nothing of the bill is due, the backend answers the try that paid, if one did, and refuses every other. */
async function replay({ bill, requestId, tenders }: UnsettledTable) {
  for (const tender of tenders) {
    try {
      return await sendTablePayment(bill, requestId, tender);
    } catch (error) {
      if (!isRefusal(error)) throw error;
    }
  }
  return null;
}

async function ask(table: UnsettledTable, life: AbortSignal): Promise<Settlement | null> {
  const isEarly = mayStillArrive(table.sentAt);
  const isDue = !table.paid && (await isBillDue(table.restaurantId, tabIdsOf(table.bill), life));
  if (isDue && isEarly) return null;
  const { id, name } = namedBillOf(table.bill);
  const paid = table.paid ?? (isDue ? null : await replay(table));
  if (!paid) return { tell: () => announceLostPayment(id, name) };
  const withPrints = await loadTablePrints(table.bill, paid);
  // With its amount, since others may be sitting there by now who have yet to pay.
  const amount = formatMinorCurrency(paid.payment.chargeAmountMinor, paid.payment.currency);
  return {
    print: () => queuePaymentPrints(withPrints()),
    tell(problem) {
      announceLatePayment(`The bill of ${amount} at ${name} is paid.`, problem, id);
    },
  };
}

export async function mayBePaidWithTable(restaurantId: string, tabId: string): Promise<boolean> {
  const tables = await unsettledTables.list(restaurantId);
  return tables.some(({ bill }) => tabIdsOf(bill).includes(tabId));
}

/**
 * Prints the table payments that went through unheard, or whose orders could not be read at the time. A try is sent
 * again only once the table is settled, when it can fetch its answer but can charge nothing.
 */
export const watchUnansweredTablePayments = (restaurantId: string): Unsubscribe =>
  unsettledTables.watch(restaurantId, ask);
