import { readWithDeadline } from '@/backend/readWithDeadline';
import { callRpc } from '@/backend/rpc';
import { loadTestMode } from '@/backend/testModeStore';
import { object } from '@/lib/looseValues';
import { problemSentence } from '@/lib/posErrorMessages';
import { withDeadline } from '@/lib/withDeadline';
import { loadOrderLookups } from '@/printing/data/orders/storedOrders';
import { storedOrderSnapshot } from '@/printing/model/documents/onlineOrderDocument';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { loadCountryCode } from '@/session/data/restaurantCountry';
import type { Restaurant } from '@/session/model/account';
import type { PosRegister, StaffMember } from '@/session/model/register';
import { getPosTabDraft, tabOf } from '@/tabs/data/posTabDrafts';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { isTableTicket } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { withDocuments } from '../model/paymentDocuments';
import type { ChargedTab, PendingLinkPayment } from '../model/pendingLinkPayment';
import { pickupCheckoutTab } from '../model/pickupCheckoutTab';
import { checkoutOf, unsettledCheckouts } from './checkouts/unsettledCheckouts';
import { printAfterPaint, queuePaymentPrints } from './paymentPrints';
import { boughtSnapshot } from './placedOrders';
import { collectStorefrontPickupPayment, completePosPayment, type Tender } from './posPayments';

const OPENING_LIMIT_MS = 15_000;

type Collector = { restaurant: Restaurant; register: PosRegister; staff: StaffMember };

export type UnpaidCheckoutRequest = {
  orderId: string;
  /** The feed that the ticket came from, which saves asking for it again. */
  feed?: KitchenFeed;
};

/** What the charge screen needs for an order that is in the kitchen already. */
export type UnpaidCheckoutData = {
  orderId: string;
  tab: ChargedTab;
  draft?: TabDraft;
  snapshot: OrderPrintSnapshot;
  countryCode: string | null;
  /** For an order that was placed online: the payment that is due, and the tip that its total already holds. */
  collection?: { transactionId: string; includedTip: number };
};

/** A link that was started in this run remembers its checkout, which then reopens without a request. */
export function rememberedCheckout(orderId: string, payment?: PendingLinkPayment): UnpaidCheckoutData | null {
  if (!payment?.checkoutDraft || payment.restored || payment.tab.deferredOrderId !== orderId) return null;
  // A table's discount or service charge may have changed its total since.
  if (isTableTicket(payment.tab)) return null;
  const { tab, checkoutDraft, printSnapshot, restaurantCountryCode = null } = payment;
  return { orderId, tab, draft: checkoutDraft, snapshot: printSnapshot, countryCode: restaurantCountryCode };
}

async function readCheckout(
  { restaurant, register, staff }: Collector,
  { orderId, feed }: UnpaidCheckoutRequest,
  signal: AbortSignal,
): Promise<UnpaidCheckoutData> {
  const answer = object(await callRpc('get_pos_unpaid_checkout', { p_order_id: orderId }, signal));
  const order = object(answer.order);
  if (order.restaurant_id !== restaurant.id) throw new Error('This order belongs to another restaurant.');
  const transactionId = answer.collectionTransactionId;
  const tab =
    typeof transactionId === 'string' ? null : tabOf(answer.tab, 'The unpaid order could not be opened.');

  const [draft, lookups, countryCode, isTest] = await Promise.all([
    tab ? getPosTabDraft(tab.id, signal) : undefined,
    (tab && feed) ?? loadOrderLookups(restaurant.id, [order], signal),
    loadCountryCode(restaurant.id),
    loadTestMode(restaurant.id, signal),
  ]);
  const issuer = { staffName: staff.fullName, merchantAddress: restaurant.address };
  const snapshot = storedOrderSnapshot(order, lookups, issuer);

  if (!tab) {
    const collection = { transactionId: String(transactionId), includedTip: Number(order.tip_amount ?? 0) };
    return {
      orderId,
      tab: pickupCheckoutTab(order, snapshot, register.id),
      snapshot,
      countryCode,
      collection,
    };
  }
  return {
    orderId,
    tab: { ...tab, deferredOrderId: orderId },
    draft,
    snapshot: {
      ...snapshot,
      tabId: tab.id,
      tabLabel: tab.displayName || `Tab ${tab.tabNumber}`,
      // Of the payment: a device in live mode takes real money, whatever mode the order was sent off in.
      isTest: snapshot.isTest && isTest,
    },
    countryCode,
  };
}

export function loadUnpaidCheckout(
  collector: Collector,
  request: UnpaidCheckoutRequest,
  signal: AbortSignal,
) {
  return withDeadline((limited) => readCheckout(collector, request, limited), {
    limitMs: OPENING_LIMIT_MS,
    signal,
    timedOut: () => new Error('The order took too long to load. Tap its header to retry.'),
    cancelled: () => new Error('The checkout was closed.'),
  });
}

function takePayment({ restaurant, staff }: Collector, checkout: UnpaidCheckoutData, tender: Tender) {
  const { orderId, tab, collection } = checkout;
  if (!collection)
    return completePosPayment({
      ...tender,
      restaurantId: restaurant.id,
      staffId: staff.id,
      tabId: tab.id,
      shownTotalMinor: tab.totalAmount,
    });
  return collectStorefrontPickupPayment({
    ...tender,
    orderId,
    transactionId: collection.transactionId,
    staffId: staff.id,
    registerId: tab.registerId,
    expectedTotal: tab.totalAmount,
  });
}

function withPrints(payment: CheckoutPayment, { orderId, snapshot }: UnpaidCheckoutData): CheckoutPayment {
  // The kitchen has had its ticket. One that was taken back since has become another order with its payment.
  const isPlacedAnew = payment.orderId !== orderId;
  try {
    return withDocuments(payment, { ...snapshot, mayBeSecondTicket: isPlacedAnew }, isPlacedAnew);
  } catch (error) {
    const reason = problemSentence(error, 'Unknown error');
    return { ...payment, printWarning: `Payment completed. Receipt needs attention: ${reason}` };
  }
}

/** A ticket that was taken back may hold other dishes by now. Without an answer it prints as it was. */
async function withCurrentPrints(payment: CheckoutPayment, checkout: UnpaidCheckoutData) {
  const read = (signal: AbortSignal) => boughtSnapshot(checkout.snapshot, payment.orderId, signal);
  const snapshot = await readWithDeadline(read).catch(() => checkout.snapshot);
  return withPrints(payment, { ...checkout, snapshot });
}

export async function collectUnpaidOrder(
  collector: Collector,
  checkout: UnpaidCheckoutData,
  tender: Tender,
): Promise<CheckoutPayment> {
  const { orderId, tab } = checkout;
  const owed = { ...checkoutOf(collector, tab, orderId), isInKitchen: true };
  const answer = await unsettledCheckouts.send(owed, () => takePayment(collector, checkout, tender));
  const payment = withPrints(answer, checkout);
  // Read only then, so that the confirmation does not wait for it.
  const printCurrent = async () => queuePaymentPrints(await withCurrentPrints(answer, checkout));
  void printAfterPaint(payment, (print) =>
    unsettledCheckouts.discharge(owed, answer.orderId === orderId ? print : printCurrent),
  );
  return payment;
}
