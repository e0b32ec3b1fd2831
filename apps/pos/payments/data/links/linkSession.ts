import { reuseJsonSnapshot } from '@/lib/json';
import { singleFlight } from '@/lib/singleFlight';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { LinkProgress } from '../../model/linkProgress';
import { paymentProblem } from '../../model/paymentProblem';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { qrImageOf } from '../../model/qrPaymentDocument';
import { forgetGivenUpLink, recordGivenUpLink } from './givenUpLinks';
import { deliverLink } from './linkDelivery';
import { claimInitialLinkDelivery, removePendingLink, updatePendingLink } from './pendingLinkStore';
import { settlePaidLink } from './settlePaidLink';
import { watchLinkStatus } from './watchLinkStatus';

const CONFIRM_RETRY_MS = 5_000;
const INTERRUPTED =
  'Delivery was interrupted. Check whether the customer received the link or QR slip before retrying.';

type LinkSessionState = LinkProgress & {
  /** Set once the link is paid, its prints are queued and its record is gone. */
  confirmation: CheckoutPayment | null;
  confirmationError: string;
};

type LinkSessionEvents = { onSettled(confirmation: CheckoutPayment): void; onMethodChanged(): void };

export type PendingPaymentSession = ReturnType<typeof startLinkSession>;

/** Sees one pending payment through, whether or not anybody is looking. A restored one never delivers by itself. */
export function startLinkSession(
  payment: PendingLinkPayment,
  { onSettled, onMethodChanged }: LinkSessionEvents,
) {
  const { restaurantId, tab, delivery, phone } = payment;
  const life = new AbortController();
  const confirmRetry = createTimer();
  const store = createStore<LinkSessionState>({
    delivery,
    phone,
    live: { sent: false, opened: false, paid: false, connected: false },
    busy: false,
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
    await forgetGivenUpLink(payment);
    const { claimed, payment: stored } = await claimInitialLinkDelivery(restaurantId, tab.id);
    if (claimed) return deliver();
    const sent = Boolean(stored?.sent || stored?.qrPrinted);
    update({ sent, qrImage: qrImageOf(stored?.qrDocument) });
    if (stored && !sent) {
      throw new Error('Delivery was already attempted. Check the original delivery before using Retry.');
    }
  }

  async function handBack() {
    await recordGivenUpLink(payment);
    await removePendingLink(restaurantId, tab.id);
    if (!life.signal.aborted) onMethodChanged();
  }

  const confirm = singleFlight(async () => {
    confirmRetry.cancel();
    update({ confirmationError: '' });
    try {
      const confirmation = await settlePaidLink(payment, life.signal);
      update({ confirmation });
      if (!life.signal.aborted) onSettled(confirmation);
    } catch (error) {
      if (life.signal.aborted) return;
      update({ confirmationError: paymentProblem(error, 'Payment details could not be loaded.') });
      confirmRetry.start(CONFIRM_RETRY_MS, confirm);
    }
  });

  const stopWatching = watchLinkStatus(tab.id, (news) => {
    const { live } = store.get();
    update({ live: reuseJsonSnapshot(live, { ...live, ...news }) });
    if (news.paid && !live.paid) void confirm();
  });
  if (!payment.restored) void act(deliverFirst);

  return {
    payment,
    state: store as ReadableStore<LinkSessionState>,
    resend: () => act(deliver),
    changeMethod: () => act(handBack, 'The saved payment could not be removed.'),
    retryConfirmation: confirm,
    stop() {
      life.abort();
      confirmRetry.cancel();
      stopWatching();
    },
  };
}
