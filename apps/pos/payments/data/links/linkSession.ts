import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import { singleFlight } from '@/lib/singleFlight';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { LinkProgress, PaymentLinkLiveStatus } from '../../model/linkProgress';
import { printingWarning } from '../../model/paymentDocuments';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { qrImageOf } from '../../model/qrPaymentDocument';
import { paymentProblem } from '../paymentProblem';
import { deliverLink } from './linkDelivery';
import { type LinkEnding, loadLinkOutcome } from './linkOutcome';
import { loadPaidLink } from './paidLink';
import { claimInitialLinkDelivery, removePendingLink, updatePendingLink } from './pendingLinkStore';
import { watchLinkStatus } from './watchLinkStatus';

/** A backend may round an order's tax in another way. */
const PENNY = 1;
const INTERRUPTED =
  'Delivery was interrupted. Check whether the customer received the link or QR slip before retrying.';

type LinkSessionState = LinkProgress & {
  /** Set once the link is paid, its prints are queued and its record is gone. */
  confirmation: CheckoutPayment | null;
  confirmationError: string;
};

type LinkSessionEvents = {
  onSettled(confirmation: CheckoutPayment): void;
  /** With the order that the tab is by now, if it is no draft. */
  onMethodChanged(orderId?: string): void;
  onEnded(ending: LinkEnding): void;
};

export type PendingPaymentSession = ReturnType<typeof startLinkSession>;

/** Sees one pending payment through, whether or not anybody is looking. A restored one never delivers by itself. */
export function startLinkSession(
  payment: PendingLinkPayment,
  { onSettled, onMethodChanged, onEnded }: LinkSessionEvents,
) {
  const { restaurantId, tab, delivery, phone } = payment;
  const life = new AbortController();
  /** The order that the tab is by now, as last heard. */
  let orderId = tab.deferredOrderId;
  const store = createStore<LinkSessionState>({
    delivery,
    phone,
    live: { sent: false, opened: false, paid: false, connected: false },
    busy: false,
    outdated: false,
    sent: payment.sent ?? false,
    qrImage: qrImageOf(payment.qrDocument),
    error: payment.restored && !payment.sent ? INTERRUPTED : '',
    confirmation: null,
    confirmationError: '',
  });
  const update = (change: Partial<LinkSessionState>) => patchStore(store, change);

  /** One action at a time, and none once the customer has paid. */
  async function act(action: () => Promise<void>, fallback = 'Payment link needs attention.') {
    const { busy, live } = store.get();
    if (busy || live.paid) return;
    update({ busy: true, error: '' });
    try {
      await action();
      update({ busy: false });
    } catch (error) {
      update({ busy: false, error: paymentProblem(error, fallback) });
    }
  }

  async function deliver() {
    await deliverLink(payment, (qrImage) => update({ qrImage }));
    update({ sent: true });
    await updatePendingLink(restaurantId, tab.id, { sent: true });
  }

  async function deliverFirst() {
    const { claimed, payment: stored } = await claimInitialLinkDelivery(restaurantId, tab.id);
    if (claimed) return deliver();
    const sent = Boolean(stored?.sent || stored?.qrPrinted);
    update({ sent, qrImage: qrImageOf(stored?.qrDocument) });
    if (stored && !sent) {
      throw new Error('Delivery was already attempted. Check the original delivery before using Retry.');
    }
  }

  async function handBack() {
    await updatePendingLink(restaurantId, tab.id, { givenUp: true });
    if (!life.signal.aborted) onMethodChanged(orderId);
  }

  /** The record goes last, since nothing else says that this device owes the prints. */
  async function preparePaid(): Promise<CheckoutPayment> {
    const { payment: paid, print } = await loadPaidLink(payment, life.signal);
    const printWarning = await print().then(() => undefined, printingWarning);
    await removePendingLink(restaurantId, tab.id).catch((error: unknown) => {
      throw new Error(errorMessage(error, 'Paid link could not be removed from storage.'));
    });
    return { ...paid, printWarning };
  }

  const confirm = singleFlight(async () => {
    if (store.get().confirmation) return;
    update({ confirmationError: '' });
    try {
      const confirmation = await preparePaid();
      update({ confirmation });
      if (!life.signal.aborted) onSettled(confirmation);
    } catch (error) {
      if (life.signal.aborted) return;
      update({ confirmationError: paymentProblem(error, 'Payment details could not be loaded.') });
    }
  });

  function hear(news: Partial<PaymentLinkLiveStatus>) {
    const { live } = store.get();
    update({ live: reuseJsonSnapshot(live, { ...live, ...news }) });
    if (news.paid && !live.paid) void confirm();
  }

  /** Catches up with the tab, which any register may have changed or ended. */
  async function review() {
    if (store.get().live.paid) return confirm();
    const outcome = await loadLinkOutcome(payment, life.signal);
    if (outcome.state === 'due') {
      const { amountMinor } = outcome;
      orderId = outcome.orderId;
      update({
        outdated: amountMinor !== null && Math.abs(amountMinor - payment.totalAmountMinor) > PENNY,
      });
    } else if (outcome.state === 'paid') {
      hear({ paid: true });
    } else if (!store.get().live.paid) {
      await removePendingLink(restaurantId, tab.id);
      if (!life.signal.aborted) onEnded(outcome.state);
    }
  }

  const stopWatching = watchLinkStatus(tab.id, hear);
  if (!payment.restored) void act(deliverFirst);

  return {
    payment,
    state: store as ReadableStore<LinkSessionState>,
    resend: () => act(deliver),
    changeMethod: () => act(handBack, 'The saved payment could not be removed.'),
    retryConfirmation: confirm,
    review,
    stop() {
      life.abort();
      stopWatching();
    },
  };
}
