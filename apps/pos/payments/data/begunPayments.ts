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

// From the moment that a guest may pay until the payment is recorded, this device keeps a lasting notice of the bill.
// Its open checkout says everything itself, so the notice waits unseen. A power cut, a lock or a lost answer brings it
// up. The other tills are told for as long as there is one.

/** Most payments are recorded, or called off, before anybody else needs to hear of them. */
const SHARED_AFTER_MS = 1_000;

const CARD_NOT_RECORDED = 'Card payment not recorded';

export type NamedBill = { id: string; name: string };

function keepNotice({ id }: NamedBill, notice: Pick<Notice, 'title' | 'message' | 'isUnseen'>) {
  withdrawNotices([id]);
  showLastingNotice({ ...notice, kind: 'error', order: id, trouble: id });
}

const isOfUnpaidBill = ({ order, trouble }: { order?: unknown; trouble?: unknown }) =>
  Boolean(order) && order === trouble;

const noticeOf = ({ id }: NamedBill) =>
  noticeStore.get().find((notice) => isOfUnpaidBill(notice) && notice.order === id);

/** The guest may pay from now on. Call the answer when staff can no longer see the checkout. */
export function beginPayment(bill: NamedBill): () => void {
  const message = `${bill.name}: its payment has not been confirmed. Ask whether the customer has paid before you take any money. If so, record the payment again, or refund it if the bill was paid in another way.`;
  const notice = { title: 'Payment not confirmed', message };
  // An earlier try that went unanswered is still in doubt, whatever becomes of this one.
  if (!noticeOf(bill)) keepNotice(bill, { ...notice, isUnseen: true });
  return () => {
    if (noticeOf(bill)?.isUnseen) keepNotice(bill, notice);
  };
}

/** Staff say, or the backend does, that the payment just begun was not taken. */
export function callOffPayment(bill: NamedBill): void {
  if (noticeOf(bill)?.isUnseen) withdrawNotices([bill.id]);
}

/** The card may have been charged, though this payment will not be recorded as it is. */
export function announceCardInDoubt(bill: NamedBill, title: string, message: string): void {
  keepNotice(bill, { title, message });
}

/** Staff charge the card before they record it, and whoever opens the bill after a refusal would charge it again. */
function endRefused(bill: NamedBill, byCard: boolean, refusal: unknown) {
  if (!byCard) return callOffPayment(bill);
  const reason = problemSentence(refusal, 'The payment could not be completed.');
  const message = `${bill.name}: ${reason} If the card has been charged, record the payment again, or refund it if the bill was paid in another way.`;
  announceCardInDoubt(bill, CARD_NOT_RECORDED, message);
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
