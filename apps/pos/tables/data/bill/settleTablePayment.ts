import { getPosDeviceId } from '@/app/backend/deviceId';
import { READS_IN_A_ROW_MS, readWithDeadline } from '@/app/backend/readWithDeadline';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { Unsubscribe } from '@/lib/listeners';
import { isRefusal, mayStillArrive, type Settlement } from '@/payments/data/owedPrints';
import {
  announceLatePayment,
  announceLostRequest,
  announceUnconfirmedCard,
  announceUnrecordedCard,
  queuePaymentPrints,
} from '@/payments/data/paymentPrints';
import type { BillProblem } from '@/payments/model/billProblem';
import { wasPaidElsewhere } from '@/payments/model/placedOrder';
import { withdrawNotices } from '@/ui/notices/showNotices';
import { isStillDue, loadPaidOrders } from './tableCheckout';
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
  if (!table.tenders.some(({ method }) => method === 'card')) return {};
  const problem = await readWithDeadline((signal) => findOtherEnding(table, signal), life, READS_IN_A_ROW_MS);
  const { sessionId, tableName } = table.bill;
  return {
    tell: () =>
      problem ? announceUnrecordedCard(sessionId, tableName, problem) : withdrawNotices([sessionId]),
  };
}

async function ask(table: UnsettledTable, life: AbortSignal): Promise<Settlement | null> {
  const isEarly = mayStillArrive(table.sentAt);
  if (!table.paid && (await isStillDue(table.bill, life)))
    return isEarly ? null : { tell: () => announceLostRequest(table.bill.sessionId, table.bill.tableName) };
  const paid = table.paid ?? (await replay(table));
  if (!paid) return settleUnpaid(table, life);
  const withPrints = await loadTablePrints(table.bill, paid);
  // With its amount, since others may be sitting there by now who have yet to pay.
  const amount = formatMinorCurrency(paid.payment.chargeAmountMinor, paid.payment.currency);
  return {
    print: () => queuePaymentPrints(withPrints()),
    tell(problem) {
      // Staff who have unlocked the till since may have been told that it is not confirmed.
      const { sessionId, tableName } = table.bill;
      withdrawNotices([sessionId]);
      announceLatePayment(`The bill of ${amount} at ${tableName} is paid.`, problem, sessionId);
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

/** The same as for the counter's cards. */
export async function tellOfUnconfirmedTableCards(restaurantId: string): Promise<void> {
  for (const { bill, tenders, paid, failures } of await unsettledTables.unattended(restaurantId)) {
    const isCard = tenders.some(({ method }) => method === 'card');
    if (isCard && !paid && !failures) announceUnconfirmedCard(bill.sessionId, bill.tableName);
  }
}
