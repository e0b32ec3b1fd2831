import { createStoredCheckouts, warnUnrecorded } from '@/payments/data/checkouts/storedCheckouts';
import type { Tender } from '@/payments/data/posPayments';
import type { TableCheckoutBill } from './tableCheckout';

/** All that it takes to ask for a table payment's answer again, and to print it. */
export type TablePaymentRecord = {
  bill: TableCheckoutBill;
  requestId: string;
  /** The tries that the backend has not refused. One of them may have paid the table. */
  tenders: Tender[];
  sentAt: number;
};

const { list, change } = createStoredCheckouts<TablePaymentRecord>('korvel.unsettled-table-payments.v1');
/** Requests whose checkout is still open, where staff can press again. */
const attendedIds = new Set<string>();

export const attendTablePayment = (requestId: string): void => void attendedIds.add(requestId);

export const leaveTablePayment = (requestId: string): void => void attendedIds.delete(requestId);

/** A payment with no tries is taken off the record. A record that cannot be stored stops no payment. */
export function recordTablePayment(payment: Omit<TablePaymentRecord, 'sentAt'>): Promise<void> {
  return change(payment.bill.restaurantId, (records) => {
    if (payment.tenders.length === 0) delete records[payment.requestId];
    else records[payment.requestId] = { ...payment, sentAt: Date.now() };
  }).catch(warnUnrecorded);
}

export async function unattendedTablePayments(restaurantId: string): Promise<TablePaymentRecord[]> {
  return (await list(restaurantId)).filter(({ requestId }) => !attendedIds.has(requestId));
}
