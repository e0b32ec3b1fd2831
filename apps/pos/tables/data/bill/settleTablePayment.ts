import type { Unsubscribe } from '@/lib/listeners';
import { isRefusal, mayStillArrive, type Settlement } from '@/payments/data/owedPrints';
import { announceLatePayment, announceLostRequest, queuePaymentPrints } from '@/payments/data/paymentPrints';
import { isSessionEnded, loadTableBill } from './tableBillApi';
import { loadTablePrints, sendTablePayment, type UnsettledTable, unsettledTables } from './tablePayment';

function hasSessionEnded({ bill }: UnsettledTable, life: AbortSignal): Promise<boolean> {
  return loadTableBill(bill, life).then(
    () => false,
    (error) => isSessionEnded(error) || Promise.reject(error),
  );
}

/** The backend answers the try that paid, if one did, and refuses every other. */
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
  if (!table.paid && !(await hasSessionEnded(table, life)))
    return isEarly ? null : { tell: () => announceLostRequest(table.bill.tableName) };
  const paid = table.paid ?? (await replay(table));
  if (!paid) return {};
  const withPrints = await loadTablePrints(table.bill, paid);
  return {
    print: () => queuePaymentPrints(withPrints()),
    tell: (problem) => announceLatePayment(`${table.bill.tableName} is paid.`, problem),
  };
}

export async function mayBePaidWithTable(restaurantId: string, tabId: string): Promise<boolean> {
  const tables = await unsettledTables.list(restaurantId);
  return tables.some(({ bill }) => bill.entries.some(({ tab }) => tab.id === tabId));
}

/**
 * Prints the table payments that went through unheard, or whose orders could not be read at the time. A try is sent
 * again only after the session has ended, when it can fetch its answer but can charge nothing.
 */
export const watchUnansweredTablePayments = (restaurantId: string): Unsubscribe =>
  unsettledTables.watch(restaurantId, ask);
