import { backendErrorCode, callRpc } from '@/app/backend/rpc';
import { sumBy } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { queueTabEditRequest, retireTabDraft } from '@/order/data/tabs/tabDraftWrites';
import type { Tender } from '@/payments/data/posPayments';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { randomUuid } from '@/platform/ids';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { combinedDocument } from '../../model/tablePaymentDocuments';
import { sessionParams } from '../sessionParams';
import { loadPrintableOrders } from './printableOrders';
import type { TableCheckoutBill } from './tableCheckout';

const REFUSAL = 'P0001';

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
  const reason = errorMessage(error, 'Please reprint the tab.');
  return { printWarning: `Payment completed. Printing needs attention: ${reason}` };
}

/** Pays a bill at most once: every try carries the same request id, and a success is answered again as it was. */
export function createTablePayment(bill: TableCheckoutBill) {
  const requestId = randomUuid();
  /** The tries that the backend has not refused. One of them may have paid the table. */
  const unanswered = new Set<Tender>();
  let completed: CheckoutPayment | null = null;

  async function pay(tender: Tender): Promise<CheckoutPayment> {
    if (completed) return completed;
    unanswered.add(tender);
    // Behind this device's draft saves: a line still on its way changes the bill, and is not left off it.
    const result = await queueTabEditRequest(() => completePayment(bill, requestId, tender)).catch(
      (error) => {
        if (backendErrorCode(error) === REFUSAL) unanswered.delete(tender);
        throw error;
      },
    );
    const payment = paymentOf(bill, requestId, tender, result);
    completed = payment;
    unanswered.clear();
    completed = { ...payment, ...(await printsOf(bill, result.payments, payment).catch(printFailure)) };
    return completed;
  }

  return { bill, pay, unansweredTenders: () => [...unanswered] };
}

export type TablePayment = ReturnType<typeof createTablePayment>;
