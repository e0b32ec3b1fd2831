import { z } from 'zod';
import { callRpc } from '@/backend/rpc';
import { amount, optionalAmount, optionalText, readAnswer } from '@/lib/answers';
import { backendNow } from '@/lib/backendTime';
import { sumBy } from '@/lib/collections';
import { isRecord } from '@/lib/json';
import { object } from '@/lib/looseValues';
import { createOwedPrints, type Owed } from '@/payments/data/owedPrints';
import { printAfterPaint } from '@/payments/data/paymentPrints';
import type { Tender } from '@/payments/data/posPayments';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { printingWarning } from '@/payments/model/paymentDocuments';
import { randomUuid } from '@/platform/ids';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { queueTabEditRequest, retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { withdraw } from '@/ui/notices/showNotices';
import type { BillEntry } from '../../model/tableBill';
import { combinedDocument } from '../../model/tablePaymentDocuments';
import { sessionParams } from '../sessionParams';
import { loadPrintableOrders } from './printableOrders';
import { namedBillOf, type TableCheckoutBill } from './tableCheckout';

const entryPayment = z.object({
  order_id: z.string(),
  transaction_id: z.string(),
  discount_amount: optionalAmount,
  completed_at: z.string(),
  staff_name: optionalText,
});

const tablePaymentResult = z.object({
  /** One for each entry of the bill, in its order. */
  payments: z.tuple([entryPayment], entryPayment),
  total: amount,
  cashReceived: optionalAmount,
  change: optionalAmount,
  tip: optionalAmount,
});

type TablePaymentResult = z.infer<typeof tablePaymentResult>;

type TablePaid = { payment: CheckoutPayment; entries: TablePaymentResult['payments'] };

/** All that it takes to ask for a table payment's answer again, and to print it. */
export type UnsettledTable = Owed & {
  bill: TableCheckoutBill;
  requestId: string;
  tender: Tender;
  sentAt: number;
};

export const unsettledTables = createOwedPrints<UnsettledTable>({
  keyPrefix: 'korvel.unsettled-table-payments.v1',
  idOf: ({ requestId }) => requestId,
  isValid: ({ bill, requestId, tender }) =>
    Array.isArray(object(bill).entries) && typeof requestId === 'string' && isRecord(tender),
});

async function completePayment(bill: TableCheckoutBill, requestId: string, tender: Tender) {
  const params = {
    ...sessionParams(bill),
    p_request_id: requestId,
    p_staff_id: bill.staff.id,
    p_revision: bill.revision,
    p_method: tender.method,
    p_cash_received: tender.cashReceivedAmountMinor,
    p_tip: tender.tipAmountMinor,
    p_is_test: bill.isTest,
  };
  const answer = await callRpc('complete_pos_table_payment', params);
  const result = readAnswer(tablePaymentResult, answer, 'The payment could not be completed.');
  const { ticketIds } = namedBillOf(bill);
  withdraw(...ticketIds);
  ticketIds.forEach(retireTabDraft);
  return result;
}

function paymentOf(bill: TableCheckoutBill, requestId: string, tender: Tender, result: TablePaymentResult) {
  const [first] = result.payments;
  return {
    orderId: first.order_id,
    orderNumber: bill.tableName,
    transactionId: requestId,
    currency: bill.tab.currency,
    chargeAmountMinor: result.total,
    cashReceivedAmountMinor: result.cashReceived,
    changeGivenAmountMinor: result.change,
    tipAmountMinor: result.tip,
    taxAmountMinor: bill.tab.taxAmount,
    serviceChargeAmountMinor: bill.tab.serviceChargeAmount,
    discountAmountMinor: sumBy(result.payments, (each) => each.discount_amount),
    totalAmountMinor: result.total + result.tip,
    completedAt: first.completed_at,
    staffName: first.staff_name,
    paymentMethod: tender.method === 'cash' ? 'Cash' : 'Card (external)',
    feeAmountMinor: 0,
  } satisfies CheckoutPayment;
}

/**
 * Reads the paid orders. What it answers then makes one receipt for the table, and one kitchen ticket for whatever had
 * not been fired.
 */
export async function loadTablePrints(bill: TableCheckoutBill, { payment, entries }: TablePaid) {
  const orderIds = entries.map((each) => each.order_id);
  const orders = await loadPrintableOrders(bill, orderIds);
  return (): CheckoutPayment => {
    const receipts: PrintDocument[] = [];
    const tickets: PrintDocument[] = [];
    for (const [place, paid] of entries.entries()) {
      const order = orders.find(({ id }) => id === paid.order_id);
      if (!order) continue;
      receipts.push(order.document('receipt', paid.transaction_id));
      const { orderId: firedId, tab } = bill.entries[place] as BillEntry;
      // One that was taken back from the kitchen has become another order with its payment.
      if (firedId !== paid.order_id)
        tickets.push(order.document('kitchen', paid.transaction_id, !!firedId || tab.mayHaveTicket));
    }
    if (receipts.length !== bill.entries.length)
      throw new Error('Some paid tickets could not be loaded for printing.');
    return {
      ...payment,
      receiptPrint: combinedDocument('receipt', receipts, bill, payment),
      ...(tickets.length > 0 && { kitchenPrint: combinedDocument('kitchen', tickets, bill, payment) }),
    };
  };
}

/** One try. Sent again with the same request id and tender, it is answered as it was. */
export async function sendTablePayment(
  bill: TableCheckoutBill,
  requestId: string,
  tender: Tender,
): Promise<TablePaid> {
  // Behind this device's draft saves: a line still on its way changes the bill, and is not left off it.
  const result = await queueTabEditRequest(() => completePayment(bill, requestId, tender));
  return { payment: paymentOf(bill, requestId, tender, result), entries: result.payments };
}

async function printed(owed: UnsettledTable, paid: TablePaid): Promise<CheckoutPayment> {
  try {
    const payment = (await loadTablePrints(owed.bill, paid))();
    void printAfterPaint(payment, (print) => unsettledTables.discharge(owed, print));
    return payment;
  } catch (error) {
    // Its orders could not be read. The record sees to the prints once they can.
    unsettledTables.leave(owed);
    return { ...paid.payment, printWarning: printingWarning(error) };
  }
}

/** Pays a bill at most once, and prints it: every try carries the same request id, and is on record before it leaves. */
export function createTablePayment(bill: TableCheckoutBill) {
  const requestId = randomUuid();
  let completed: CheckoutPayment | null = null;

  async function pay(tender: Tender): Promise<CheckoutPayment> {
    if (completed) return completed;
    const owed = { restaurantId: bill.restaurantId, bill, requestId, tender, sentAt: backendNow() };
    const paid = await unsettledTables.send(owed, () => sendTablePayment(bill, requestId, tender));
    completed = await printed(owed, paid);
    return completed;
  }

  return { pay };
}
