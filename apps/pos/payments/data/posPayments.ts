import { callRpc, firstRow } from '@/backend/rpc';
import { loadTestMode } from '@/backend/testModeStore';
import { callWebApi } from '@/backend/webApi';
import { readAnswer } from '@/lib/answers';
import { internationalNumber } from '@/lib/phoneNumbers';
import {
  type CheckoutRow,
  checkoutRow,
  paymentOf,
  unpaidOrderOf,
} from '@/printing/model/documents/checkoutRow';
import { printedPayment } from '@/printing/model/documents/printedPayment';
import { queueTabEditRequest, retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { withdraw } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { type QrPaymentLink, qrPaymentLink } from '../model/qrPaymentLink';
import { warnOfOtherAmount } from './paymentNotices';

// None of these calls is repeated here. Staff press again, and the backend answers a repeat with its first result.

const PAYLINK = '/api/pos/paylink';

/** How the customer pays at this till. A card has no amounts. */
export type Tender = { method: 'cash' | 'card'; cashReceivedAmountMinor: number; tipAmountMinor: number };

export const CARD_TENDER: Tender = { method: 'card', cashReceivedAmountMinor: 0, tipAmountMinor: 0 };

export function cashTender(cashReceivedAmountMinor: number, tipAmountMinor: number): Tender {
  return { method: 'cash', cashReceivedAmountMinor, tipAmountMinor };
}

/** A header by which the backend can refuse to take another total than the one on the screen. It may ignore this. */
const shownTotal = (totalMinor: number) => ({ 'x-pos-shown-total': String(totalMinor) });

export type TabCharge = { restaurantId: string; staffId: string; tabId: string; shownTotalMinor: number };

async function closeTab(
  name: string,
  charge: TabCharge,
  noAnswer: string,
  amounts?: { p_cash_received_amount: number; p_tip_amount: number },
): Promise<CheckoutRow> {
  const { restaurantId, staffId, tabId, shownTotalMinor } = charge;
  const params = { p_tab_id: tabId, p_staff_id: staffId, p_is_test: await loadTestMode(restaurantId) };
  return queueTabEditRequest(async () => {
    const answer = await callRpc(name, { ...params, ...amounts }, undefined, shownTotal(shownTotalMinor));
    const row = readAnswer(checkoutRow, firstRow(answer), noAnswer);
    // Within the turn, so that a save which waits behind it finds the draft retired.
    retireTabDraft(tabId);
    // Pressed again after a lost answer, perhaps with another tip, it answers the payment that was made first.
    const shownMinor = shownTotalMinor + (amounts?.p_tip_amount ?? 0);
    warnOfOtherAmount(row.order_number, row.currency, row.charge_amount + row.tip_amount, shownMinor);
    return row;
  });
}

/** Charges a tab's saved draft, or the unpaid order that the tab has become. */
export async function completePosPayment(charge: TabCharge & Tender): Promise<CheckoutPayment> {
  const { method, cashReceivedAmountMinor, tipAmountMinor, tabId } = charge;
  const isCash = method === 'cash';
  const amounts = isCash
    ? { p_cash_received_amount: cashReceivedAmountMinor, p_tip_amount: tipAmountMinor }
    : undefined;
  const name = isCash ? 'complete_pos_cash_payment_with_mode' : 'complete_pos_external_card_payment';
  const row = await closeTab(name, charge, 'The payment could not be completed.', amounts);
  withdraw(tabId);
  return paymentOf(row, isCash ? 'Cash' : 'Card (external)');
}

export async function submitPosPayLater(charge: TabCharge): Promise<CheckoutPayment> {
  const row = await closeTab('submit_pos_pay_later', charge, 'The order could not be sent to the kitchen.');
  return unpaidOrderOf(row);
}

type Collection = {
  orderId: string;
  transactionId: string;
  staffId: string;
  registerId: string;
  expectedTotal: number;
};

export async function collectStorefrontPickupPayment(
  collection: Collection & Tender,
): Promise<CheckoutPayment> {
  const params = {
    p_order_id: collection.orderId,
    p_transaction_id: collection.transactionId,
    p_staff_id: collection.staffId,
    p_register_id: collection.registerId,
    p_expected_total: collection.expectedTotal,
    p_method: collection.method,
    p_cash_received: collection.cashReceivedAmountMinor,
    p_tip: collection.tipAmountMinor,
  };
  const answer = await callRpc('collect_storefront_pickup_payment', params);
  const payment = readAnswer(
    printedPayment,
    answer,
    'Payment confirmation is unavailable. Reopen the order to check its status before collecting again.',
  );
  withdraw(collection.orderId);
  const shownMinor = collection.expectedTotal + collection.tipAmountMinor;
  warnOfOtherAmount(payment.orderNumber, payment.currency, payment.totalAmountMinor, shownMinor);
  return payment;
}

type LinkRequest = { body: { tabId: string } & Record<string, unknown>; signedOut: string; failed: string };

/** The guest is asked for the total on the screen, and for no dish that another till adds at the last moment. */
const issueLink = (request: LinkRequest, shownTotalMinor: number) =>
  callWebApi(PAYLINK, { ...request, headers: shownTotal(shownTotalMinor) });

export async function sendPosPaymentLink(
  tabId: string,
  phone: string,
  isTest: boolean,
  shownTotalMinor: number,
): Promise<void> {
  // Typed with the zero that is dialled only inside the country, it would reach nobody.
  const request = {
    body: { tabId, phone: internationalNumber(phone) || phone, isTest },
    signedOut: 'Sign in again before sending a payment link.',
    failed: 'The payment link could not be sent.',
  };
  await issueLink(request, shownTotalMinor);
}

export async function createPosQrPaymentLink(
  tabId: string,
  isTest: boolean,
  shownTotalMinor: number,
): Promise<QrPaymentLink> {
  const failed = 'The QR payment could not be created.';
  const request = {
    body: { tabId, isTest, delivery: 'qr' },
    signedOut: 'Sign in again before creating a QR payment.',
    failed,
  };
  const answer = await issueLink(request, shownTotalMinor);
  return readAnswer(qrPaymentLink, answer, failed);
}

export async function loadPosPaymentLinkConfirmation(
  tabId: string,
  staffName: string,
  signal?: AbortSignal,
): Promise<CheckoutPayment> {
  const failed = 'Payment details could not be loaded.';
  const answer = await callWebApi(PAYLINK, {
    query: { tabId },
    signal,
    signedOut: 'Sign in again to view payment details.',
    failed,
  });
  withdraw(tabId);
  return { ...readAnswer(printedPayment, answer, failed), staffName };
}
