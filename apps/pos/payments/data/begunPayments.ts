import { session } from '@/app/session/data/sessionStore';
import { selectedLocationId } from '@/app/session/model/authState';
import { isConnectionError, problemSentence } from '@/lib/posErrorMessages';
import type { Notice } from '@/ui/notices/notice';
import { noticeStore, showLastingNotice, withdrawNotices } from '@/ui/notices/showNotices';
import { ticketIdsOf } from '../model/billId';
import { type BillProblem, billProblemText } from '../model/billProblem';
import { announceChangedBill, announceLatePayment, CHECKOUT_STOPPED } from './paymentNotices';

// From the moment that a guest may pay until the payment is recorded, this device keeps a lasting notice of the bill.
// Its open checkout says everything itself, so the notice waits unseen until that is left, locked or cut short. For as
// long as there is one, the other tills are told (`otherTills.ts`).

const NOT_RECORDED = 'Payment not recorded';

export type NamedBill = NonNullable<Notice['bill']>;

type News = Pick<Notice, 'title' | 'message' | 'isUnseen'>;

const addNotice = (bill: NamedBill, news: News) =>
  showLastingNotice({ ...news, kind: 'error', order: bill.id, trouble: bill.id, bill });

/** Takes back what these notices say of the tickets, of all or some of them. */
function withdrawFor(ticketIds: string[], notices = noticeStore.get()) {
  const isOver = (billId: string) => ticketIdsOf(billId).every((id) => ticketIds.includes(id));
  withdrawNotices(notices.flatMap(({ trouble }) => (trouble && isOver(trouble) ? [trouble] : [])));
}

/** A bill that has grown since takes over the doubt about its earlier tickets. */
function replaceNotices(bill: NamedBill, news: News) {
  withdrawFor(
    ticketIdsOf(bill.id),
    noticeStore.get().filter((notice) => notice.bill),
  );
  addNotice(bill, news);
}

const noticeOf = ({ id }: NamedBill) => noticeStore.get().find(({ bill }) => bill?.id === id);

/** Whether this device has taken money for the ticket, or is about to, and does not know it to be recorded. */
export const isPaymentBegun = (ticketId: string): boolean =>
  noticeStore.get().some(({ bill }) => bill && ticketIdsOf(bill.id).includes(ticketId));

/** The bills whose payment is still to be answered, which may take until after a lock. */
const awaitedIds = new Set<string>();

/** Those that staff have read of, and that nothing else will settle. An open checkout watches its own. */
export const billsInDoubt = (): NamedBill[] =>
  noticeStore
    .get()
    .flatMap(({ bill, isUnseen }) => (bill && !isUnseen && !awaitedIds.has(bill.id) ? [bill] : []));

function unconfirmedNews({ name }: NamedBill): News {
  const message = `${name}: its payment has not been confirmed. Ask whether the customer has paid before you take any money. If so, record the payment again, or refund it if the bill was paid in another way.`;
  return { title: 'Payment not confirmed', message };
}

/** The guest may pay from now on. Call the answer when staff can no longer see the checkout. */
export function beginPayment(bill: NamedBill): () => void {
  if (!noticeOf(bill)) addNotice(bill, { ...unconfirmedNews(bill), isUnseen: true });
  return () => {
    const notice = noticeOf(bill);
    if (notice?.isUnseen) replaceNotices(bill, { title: notice.title, message: notice.message });
  };
}

/** Staff say, or the backend does, that the guest has not paid. That says nothing of a try which failed before. */
export function callOffPayment(bill: NamedBill): void {
  const notice = noticeOf(bill);
  if (notice?.isUnseen && !notice.bill?.hasFailed) notice.onDismiss?.();
}

/** Staff charge the card before they record it, and whoever opens the bill after a refusal would charge it again. */
function refusalNews({ name }: NamedBill, refusal: unknown): News {
  const reason = problemSentence(refusal, 'The payment could not be completed.');
  const message = `${name}: ${reason} If the card has been charged, record the payment again, or refund it if the bill was paid in another way.`;
  return { title: NOT_RECORDED, message };
}

function keepFailure(bill: NamedBill, byCard: boolean, error: unknown) {
  const isRefused = !isConnectionError(error);
  if (isRefused && !byCard) return callOffPayment(bill);
  const news = isRefused ? refusalNews(bill, error) : unconfirmedNews(bill);
  replaceNotices({ ...bill, hasFailed: true }, { ...news, isUnseen: noticeOf(bill)?.isUnseen });
}

/** News of a bill that has ended, in place of what was in doubt about it. */
function announceEnd(bill: NamedBill, title: string, problem: BillProblem) {
  withdrawFor(ticketIdsOf(bill.id));
  // One that is gone may come back and be paid, and what was charged before must be refunded all the same.
  const trouble = problem === 'gone' ? undefined : bill.id;
  const message = billProblemText(bill.name, problem);
  showLastingNotice({ kind: 'error', title, message, order: bill.id, trouble });
}

/** An open checkout has found its bill changed or paid, by another till or by an earlier try of its own. */
export function announceStop(bill: NamedBill, problem: BillProblem, isTakingMoney: boolean) {
  const isNewsOfPayment = ({ kind, trouble }: Notice) => kind === 'success' && trouble === bill.id;
  const isPaid = problem === 'paid';
  const message = billProblemText(bill.name, problem);
  if (isPaid && noticeStore.get().some(isNewsOfPayment)) callOffPayment(bill);
  else if (isPaid && (isTakingMoney || ticketIdsOf(bill.id).some(isPaymentBegun)))
    announceEnd(bill, CHECKOUT_STOPPED, problem);
  else if (isTakingMoney) replaceNotices(bill, { title: CHECKOUT_STOPPED, message });
  else announceChangedBill(message);
}

/** Who took the payments of a bill: this device all or some of them, or only others. */
export type BillEnding = 'here' | 'partly here' | 'paid' | 'gone';

/** No ticket of a bill in doubt is due any more. One that was paid here has fuller news once its receipt prints. */
export function endDoubt(bill: NamedBill, ending: BillEnding): void {
  const notice = noticeOf(bill);
  if (!notice) return;
  // Staff who read that the bill had changed have opened it again, and taken what was left of it.
  const isRest = notice.title === CHECKOUT_STOPPED && ['here', 'partly here'].includes(ending);
  if (isRest) withdrawNotices([bill.id]);
  // Others may be sitting at its table by now, who have yet to pay.
  else if (ending === 'here')
    announceLatePayment(`The bill of ${bill.name} that was in doubt is paid.`, '', bill.id);
  else announceEnd(bill, NOT_RECORDED, ending === 'gone' ? 'gone' : 'paid');
}

/** Keeps a payment on record while it is sent, and for as long as nobody knows what became of it. */
export async function whileUnconfirmed<Answer>(
  bill: NamedBill,
  byCard: boolean,
  paying: Promise<Answer>,
): Promise<Answer> {
  const isBegun = noticeOf(bill) !== undefined;
  const place = selectedLocationId(session.get());
  const leave = beginPayment(bill);
  awaitedIds.add(bill.id);
  try {
    return await paying.finally(() => awaitedIds.delete(bill.id));
  } catch (error) {
    // Another location's staff can do nothing about it, and its own have the doubt on record for their return.
    if (selectedLocationId(session.get()) !== place) throw error;
    keepFailure(bill, byCard, error);
    if (!isBegun) leave();
    throw error;
  }
}

/** These tickets are paid, perhaps with others, or at another table than staff first tried to. */
export const confirmPayment = (ticketIds: string[]): void => withdrawFor(ticketIds);
