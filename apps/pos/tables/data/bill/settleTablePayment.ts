import { getPosDeviceId } from '@/app/backend/deviceId';
import { READS_IN_A_ROW_MS, readWithDeadline } from '@/app/backend/readWithDeadline';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { Unsubscribe } from '@/lib/listeners';
import { announceUnrecordedCard } from '@/payments/data/begunPayments';
import { isRefusal, mayStillArrive, type Settlement } from '@/payments/data/owedPrints';
import { announceLatePayment, queuePaymentPrints } from '@/payments/data/paymentPrints';
import type { BillProblem } from '@/payments/model/billProblem';
import { wasPaidElsewhere } from '@/payments/model/placedOrder';
import { withdrawNotices } from '@/ui/notices/showNotices';
import { isStillDue, loadPaidOrders, namedBillOf } from './tableCheckout';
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

/** How a table ended that this payment did not pay. Null if it was paid at this device all the same. */
async function findOtherEnding({ bill }: UnsettledTable, signal: AbortSignal): Promise<BillProblem | null> {
  const [deviceId, paid] = await Promise.all([getPosDeviceId(), loadPaidOrders(bill, signal)]);
  if (paid.length === 0) return 'gone';
  return paid.some((order) => wasPaidElsewhere(deviceId, order)) ? 'paid' : null;
}

/** Staff may have charged a card for a payment that came to nothing. */
async function settleUnpaid(table: UnsettledTable, life: AbortSignal): Promise<Settlement> {
  const bill = namedBillOf(table.bill);
  const withdraw = () => withdrawNotices([bill.id]);
  if (!table.tenders.some(({ method }) => method === 'card')) return { tell: withdraw };
  const problem = await readWithDeadline((signal) => findOtherEnding(table, signal), life, READS_IN_A_ROW_MS);
  return { tell: () => (problem ? announceUnrecordedCard(bill, problem) : withdraw()) };
}

async function ask(table: UnsettledTable, life: AbortSignal): Promise<Settlement | null> {
  const isEarly = mayStillArrive(table.sentAt);
  // Its notice stays for as long as staff leave it there.
  if (!table.paid && (await isStillDue(table.bill, life))) return isEarly ? null : {};
  const paid = table.paid ?? (await replay(table));
  if (!paid) return settleUnpaid(table, life);
  const withPrints = await loadTablePrints(table.bill, paid);
  // With its amount, since others may be sitting there by now who have yet to pay.
  const amount = formatMinorCurrency(paid.payment.chargeAmountMinor, paid.payment.currency);
  return {
    print: () => queuePaymentPrints(withPrints()),
    tell(problem) {
      const { id, name } = namedBillOf(table.bill);
      announceLatePayment(`The bill of ${amount} at ${name} is paid.`, problem, id);
    },
  };
}

export async function mayBePaidWithTable(restaurantId: string, tabId: string): Promise<boolean> {
  const tables = await unsettledTables.list(restaurantId);
  return tables.some(({ bill }) => bill.entries.some(({ tab }) => tab.id === tabId));
}

/**
 * Prints the table payments that went through unheard, or whose orders could not be read at the time. A try is sent
 * again only once the table is settled, when it can fetch its answer but can charge nothing.
 */
export const watchUnansweredTablePayments = (restaurantId: string): Unsubscribe =>
  unsettledTables.watch(restaurantId, ask);
