import { z } from 'zod';
import { errorMessage } from '@/lib/errors';
import { problemSentence } from '@/lib/posErrorMessages';
import { createStore, patchStore } from '@/lib/store';
import { keyValue } from '@/platform/keyValue';
import { readStored } from '@/session/data/storedValues';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import {
  type AdjustmentPayment,
  isRefundable,
  REFUND_REASONS,
  type RefundReason,
  type RefundRequest,
} from '../../model/refunds/adjustments';
import {
  adjustmentCurrency,
  pressAmountKey,
  refundInputAmount,
  refundInputText,
} from '../../model/refunds/refundAmounts';
import { formatOrderNumber } from '../../model/transactionText';
import { RefundResponseError, requestAdjustments } from './requestAdjustments';

const REQUESTED = 'Refund requested. Its status will update when the payment provider confirms it.';

const UNANSWERED = 'The response was interrupted. Retry the same refund request.';

const UNREADABLE = {
  title: 'A saved refund request could not be read',
  message: 'Check the refunds listed for this payment before making another.',
};

/** These turn a request away unread, so an earlier try of it may still have been carried out. */
const UNREAD_STATUSES = [401, 408, 429];

const isRefundRefused = (error: unknown): error is RefundResponseError =>
  error instanceof RefundResponseError && error.status < 500 && !UNREAD_STATUSES.includes(error.status);

const storedRequest = z.object({
  requestId: z.string(),
  ledgerId: z.string(),
  orderId: z.string(),
  amount: z.int().positive(),
  reason: z.enum(REFUND_REASONS.map(({ value }) => value)),
});

export interface RefundFormState {
  /** Storage has been searched for an unanswered request. Nothing can be done before. */
  restored: boolean;
  amountText: string;
  reason: RefundReason;
  /** What staff are asked to confirm. Its id is that of the balance they saw, so another device's refund voids it. */
  confirming: RefundRequest | null;
  /** Sent, and neither accepted nor refused: the only way on is to send it again. */
  pending: RefundRequest | null;
  busy: boolean;
  message: string;
}

export const isLocked = ({ restored, busy, confirming, pending }: RefundFormState): boolean =>
  !restored || busy || confirming !== null || pending !== null;

/** What was typed, if the payment has that much left. */
export function validAmount({ amountText }: RefundFormState, payment: AdjustmentPayment): number | null {
  const amount = refundInputAmount(amountText, payment.currency);
  return amount !== null && amount <= payment.remaining ? amount : null;
}

export function createRefundForm(orderId: string, ledgerId: string, currency: string) {
  const storageKey = `korvel:pending-refund:${ledgerId}`;
  const store = createStore<RefundFormState>({
    restored: false,
    amountText: '',
    reason: 'requested_by_customer',
    confirming: null,
    pending: null,
    busy: false,
    message: '',
  });
  const patch = (fields: Partial<RefundFormState>) => patchStore(store, fields);
  /** Set once staff have left the form. */
  let leftOrder: string | null = null;

  /** The guest has been promised the money, and staff who have left the form do not see that it failed. */
  function fail({ amount }: RefundRequest, problem: string) {
    patch({ message: problem });
    if (leftOrder === null) return;
    const title = `Refund of ${adjustmentCurrency(amount, currency)} not confirmed`;
    const message = `${problemSentence(problem, UNANSWERED)} Open order ${leftOrder} in Transactions to check it or try again.`;
    showNotices([{ kind: 'error', lasting: true, title, message, key: storageKey }]);
  }

  function leave(orderNumber: string) {
    leftOrder = formatOrderNumber(orderNumber);
    const { busy, pending, message } = store.get();
    if (pending && !busy) fail(pending, message);
  }

  async function restore() {
    try {
      const pending = await readStored(keyValue, storageKey, storedRequest.parse, UNREADABLE);
      const entered = pending && {
        amountText: refundInputText(pending.amount, currency),
        reason: pending.reason,
      };
      patch({ restored: true, pending, ...entered });
    } catch {
      patch({ message: 'Could not restore refund requests. Close and reopen the drawer to retry.' });
    }
  }

  function newRequest(payment: AdjustmentPayment): RefundRequest | null {
    const amount = validAmount(store.get(), payment);
    if (amount === null || !isRefundable(payment)) return null;
    return { requestId: payment.refundRequestId, ledgerId, orderId, amount, reason: store.get().reason };
  }

  /** Resolves once the server has accepted the request, or refused it with the answered words. */
  async function send(request: RefundRequest): Promise<string> {
    // Stored before it is sent, so a lost answer is retried with the same request id.
    await keyValue.setItem(storageKey, JSON.stringify(request));
    patch({ pending: request });
    try {
      await requestAdjustments(orderId, request);
      return '';
    } catch (error) {
      if (isRefundRefused(error)) return error.message;
      throw error;
    }
  }

  /** A slow answer can outlive its form, and must leave alone what a reopened one has stored since. */
  async function forget(request: RefundRequest) {
    if ((await keyValue.getItem(storageKey)) === JSON.stringify(request))
      await keyValue.removeItem(storageKey);
  }

  /** `reload` runs after a refusal too: another device's refund leaves this one with a spent request id. */
  async function submit(reload: () => Promise<void>) {
    const { busy, restored, pending, confirming } = store.get();
    const request = pending ?? confirming;
    if (busy || !restored || !request) return;
    patch({ busy: true, message: '' });
    try {
      const refusal = await send(request);
      withdraw(storageKey);
      // A request that is left behind is harmless: sending it again refunds nothing.
      await forget(request).catch(() => undefined);
      patch({ pending: null, confirming: null });
      if (refusal) fail(request, refusal);
      else patch({ amountText: '', message: REQUESTED });
      await reload();
    } catch (error) {
      fail(request, errorMessage(error, UNANSWERED));
    } finally {
      patch({ busy: false });
    }
  }

  return {
    store,
    restore,
    submit,
    leave,
    chooseReason: (reason: RefundReason) => patch({ reason }),
    askToConfirm: (payment: AdjustmentPayment) => patch({ confirming: newRequest(payment) }),
    cancel: () => patch({ confirming: null }),
    pressKey(key: string) {
      const state = store.get();
      if (!isLocked(state)) patch({ amountText: pressAmountKey(state.amountText, key, currency) });
    },
  };
}
