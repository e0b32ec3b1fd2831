import { keepAsking } from '@/app/backend/keepTrying';
import { backendErrorCode, callRpc } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { type KeptNotice, keptNotices } from '@/app/session/data/lastingNotices';
import type { Unsubscribe } from '@/lib/listeners';
import { text } from '@/lib/looseValues';
import { isConnectionError, problemSentence } from '@/lib/posErrorMessages';
import { createSerialQueue } from '@/lib/serialQueue';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import type { Notice } from '@/ui/notices/notice';
import { noticeStore, showLastingNotice, withdrawNotices } from '@/ui/notices/showNotices';
import { ticketIdsOf } from '../model/billId';
import { type BillProblem, billProblemText } from '../model/billProblem';
import { announceStoppedCheckout, CHECKOUT_STOPPED } from './paymentPrints';

// From the moment that a guest may pay until the payment is recorded, this device keeps a lasting notice of the bill.
// Its open checkout says everything itself, so the notice waits unseen. A power cut, a lock or a lost answer brings it
// up. The other tills are told for as long as there is one.

/** Most payments are recorded, or called off, before anybody else needs to hear of them. */
const SHARED_AFTER_MS = 1_000;

const CARD_NOT_RECORDED = 'Card payment not recorded';

export type NamedBill = { id: string; name: string };

type News = Pick<Notice, 'title' | 'message' | 'isUnseen'>;

const addNotice = ({ id }: NamedBill, news: News) =>
  showLastingNotice({ ...news, kind: 'error', order: id, trouble: id });

function replaceNotices(bill: NamedBill, news: News) {
  withdrawNotices([bill.id]);
  addNotice(bill, news);
}

const isOfUnpaidBill = ({ order, trouble }: { order?: unknown; trouble?: unknown }) =>
  Boolean(order) && order === trouble;

const noticeOf = ({ id }: NamedBill) =>
  noticeStore.get().find((notice) => isOfUnpaidBill(notice) && notice.order === id);

/** The guest may pay from now on. Call the answer when staff can no longer see the checkout. */
export function beginPayment(bill: NamedBill): () => void {
  const message = `${bill.name}: its payment has not been confirmed. Ask whether the customer has paid before you take any money. If so, record the payment again, or refund it if the bill was paid in another way.`;
  const news = { title: 'Payment not confirmed', message };
  // An earlier try that went unanswered is still in doubt, whatever becomes of this one.
  if (!noticeOf(bill)) addNotice(bill, { ...news, isUnseen: true });
  return () => {
    if (noticeOf(bill)?.isUnseen) addNotice(bill, news);
  };
}

/** Staff say, or the backend does, that the payment just begun was not taken. */
export function callOffPayment(bill: NamedBill): void {
  const notice = noticeOf(bill);
  if (notice?.isUnseen) notice.onDismiss?.();
}

/** Staff charge the card before they record it, and whoever opens the bill after a refusal would charge it again. */
function endRefused(bill: NamedBill, byCard: boolean, refusal: unknown) {
  if (!byCard) return callOffPayment(bill);
  const reason = problemSentence(refusal, 'The payment could not be completed.');
  const message = `${bill.name}: ${reason} If the card has been charged, record the payment again, or refund it if the bill was paid in another way.`;
  replaceNotices(bill, { title: CARD_NOT_RECORDED, message });
}

/** An open checkout has found its bill changed or paid, by another till or by an earlier try of its own. */
export function announceEndedCheckout(bill: NamedBill, problem: BillProblem, isAtCardReader: boolean) {
  const isNewsOfPayment = ({ kind, trouble }: Notice) => kind === 'success' && trouble === bill.id;
  if (problem === 'paid' && noticeStore.get().some(isNewsOfPayment)) return callOffPayment(bill);
  const message = billProblemText(bill.name, problem);
  if (problem !== 'paid' && !isAtCardReader) return announceStoppedCheckout(message);
  replaceNotices(bill, { title: CHECKOUT_STOPPED, message });
}

/** The card may have been charged for a bill that another till has paid or ended since. */
export function announceUnrecordedCard({ id, name }: NamedBill, problem: BillProblem): void {
  withdrawNotices([id]);
  const message = billProblemText(name, problem);
  showLastingNotice({ kind: 'error', title: CARD_NOT_RECORDED, message, order: id });
}

/** Keeps a payment on record while it is sent, and for as long as nobody knows what became of it. */
export async function whileUnconfirmed<Answer>(
  bill: NamedBill,
  byCard: boolean,
  paying: Promise<Answer>,
): Promise<Answer> {
  const leave = beginPayment(bill);
  try {
    return await paying;
  } catch (error) {
    if (isConnectionError(error)) leave();
    else endRefused(bill, byCard, error);
    throw error;
  }
}

/** These tickets are paid, perhaps with others, or at another table than staff first tried to. */
export function confirmPayment(ticketIds: string[]): void {
  const isPaid = (billId: string) => ticketIdsOf(billId).every((id) => ticketIds.includes(id));
  withdrawNotices(noticeStore.get().flatMap(({ trouble }) => (trouble && isPaid(trouble) ? [trouble] : [])));
}

/** A backend without these functions leaves it to this till to say so. */
const unlessMissing = (error: unknown) =>
  backendErrorCode(error) === 'PGRST202' ? null : Promise.reject(error);

/** Each request replaces the list of the one before. */
const inTurn = createSerialQueue();

const begunTicketIds = (notices: KeptNotice[], restaurantId: string) =>
  notices.flatMap((notice) =>
    notice.locationId === restaurantId && isOfUnpaidBill(notice) ? ticketIdsOf(text(notice.order)) : [],
  );

/** Keeps the other tills told of what this one has notices of. */
export function shareBegunPayments(restaurantId: string): Unsubscribe {
  let toldOf: string | null = null;
  return storeEffect(
    keptNotices,
    (notices) => [notices && begunTicketIds(notices, restaurantId).join()],
    (notices, signal) => {
      if (!notices) return undefined;
      const p_ticket_ids = begunTicketIds(notices, restaurantId);
      const share = () =>
        inTurn(async () => {
          if (signal.aborted || toldOf === p_ticket_ids.join()) return;
          toldOf = null;
          const params = { p_restaurant_id: restaurantId, p_ticket_ids };
          await callWhileAwaited('share_pos_begun_payments', params, signal).catch(unlessMissing);
          toldOf = p_ticket_ids.join();
        });
      const settling = createTimer();
      settling.start(SHARED_AFTER_MS, () => keepAsking(share, signal, () => undefined));
      return settling.cancel;
    },
  );
}

/** Whether another till may have taken money for a ticket of this bill, or be about to. */
export async function mayBePaidElsewhere(billId: string, signal: AbortSignal): Promise<boolean> {
  const params = { p_ticket_ids: ticketIdsOf(billId) };
  return (await callRpc('has_pos_begun_payment', params, signal).catch(unlessMissing)) === true;
}
