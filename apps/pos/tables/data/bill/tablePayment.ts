import { backendErrorCode, callRpc } from '@/app/backend/rpc';
import { sumBy } from '@/lib/collections';
import { problemSentence } from '@/lib/posErrorMessages';
import { queueTabEditRequest, retireTabDraft } from '@/order/data/tabs/tabDraftWrites';
import type { Tender } from '@/payments/data/posPayments';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { randomUuid } from '@/platform/ids';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { combinedDocument } from '../../model/tablePaymentDocuments';
import { sessionParams } from '../sessionParams';
import { loadPrintableOrders } from './printableOrders';
import type { TableCheckoutBill } from './tableCheckout';
import { attendTablePayment, leaveTablePayment, recordTablePayment } from './tablePaymentRecords';

export const isRefusal = (error: unknown): boolean => backendErrorCode(error) === 'P0001';

type EntryPayment = {
  order_id: string;
  transaction_id: string;
  discount_amount: number;
  completed_at: string;
  staff_name: string;
};

type TablePaymentResult = {
  /** One for each entry of the bill, in its order. */
  payments: [EntryPayment, ...EntryPayment[]];
  total: number;
  cashReceived: number;
  change: number;
  tip: number;
};

async function completePayment(bill: TableCheckoutBill, requestId: string, tender: Tender) {
  const result = await callRpc('complete_pos_table_payment', {
    ...sessionParams(bill),
    p_request_id: requestId,
    p_staff_id: bill.staff.id,
    p_revision: bill.revision,
    p_method: tender.method,
    p_cash_received: tender.cashReceivedAmountMinor,
    p_tip: tender.tipAmountMinor,
    p_is_test: bill.isTest,
  });
  for (const { tab } of bill.entries) retireTabDraft(tab.id);
  return result as TablePaymentResult;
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

/** One receipt for the table, and one kitchen ticket for whatever had not been fired. */
async function printsOf(bill: TableCheckoutBill, payments: EntryPayment[], payment: CheckoutPayment) {
  const orderIds = payments.map((each) => each.order_id);
  const receipts: PrintDocument[] = [];
  const tickets: PrintDocument[] = [];
  for (const order of await loadPrintableOrders(bill, orderIds)) {
    const place = orderIds.indexOf(order.id);
    const transactionId = payments[place]?.transaction_id;
    if (!transactionId) continue;
    receipts.push(order.document('receipt', transactionId));
    if (!bill.entries[place]?.orderId) tickets.push(order.document('kitchen', transactionId));
  }
  if (receipts.length !== bill.entries.length)
    throw new Error('Some paid tickets could not be loaded for printing.');
  return {
    receiptPrint: combinedDocument('receipt', receipts, bill, payment),
    ...(tickets.length > 0 && { kitchenPrint: combinedDocument('kitchen', tickets, bill, payment) }),
  };
}

function printFailure(error: unknown) {
  const reason = problemSentence(error, 'Please reprint the tab.');
  return { printWarning: `Payment completed. Printing needs attention: ${reason}` };
}

/** One try. Sent again with the same request id and tender, it is answered as it was. */
export async function sendTablePayment(
  bill: TableCheckoutBill,
  requestId: string,
  tender: Tender,
): Promise<CheckoutPayment> {
  // Behind this device's draft saves: a line still on its way changes the bill, and is not left off it.
  const result = await queueTabEditRequest(() => completePayment(bill, requestId, tender));
  const payment = paymentOf(bill, requestId, tender, result);
  return { ...payment, ...(await printsOf(bill, result.payments, payment).catch(printFailure)) };
}

/** Pays a bill at most once: every try carries the same request id, and is on record before it leaves. */
export function createTablePayment(bill: TableCheckoutBill) {
  const requestId = randomUuid();
  const record = (tenders: Tender[]) => recordTablePayment({ bill, requestId, tenders });
  let unrefused: Tender[] = [];
  let completed: CheckoutPayment | null = null;

  async function pay(tender: Tender): Promise<CheckoutPayment> {
    if (completed) return completed;
    const earlier = unrefused;
    unrefused = [...earlier, tender];
    attendTablePayment(requestId);
    await record(unrefused);
    try {
      completed = await sendTablePayment(bill, requestId, tender);
      return completed;
    } catch (error) {
      if (isRefusal(error)) {
        unrefused = earlier;
        await record(unrefused);
      }
      throw error;
    }
  }

  /** The checkout has closed. It printed a payment that it heard of; any other is now settled in the background. */
  function close() {
    if (completed) void record([]);
    leaveTablePayment(requestId);
  }

  return { pay, close };
}
