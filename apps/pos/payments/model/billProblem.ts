import type { LooseRecord } from '@/lib/looseValues';
import { isCalledOff, isUnpaid } from './placedOrder';

/** Why a bill can no longer be charged as the checkout shows it. */
export type BillProblem = 'paid' | 'changed' | 'gone';

/** Each must also hold when it was this device's own request that arrived late. */
const NEWS: Record<BillProblem, string> = {
  paid: 'has already been paid. Do not charge it again. If it was paid twice, refund one payment.',
  changed:
    'has changed since this checkout was opened. Open it again for the new total. If a card has been charged already, settle the difference.',
  gone: 'can no longer be paid here: it was cancelled, moved or taken back from the kitchen. If a card has been charged already, refund it.',
};

export const billProblemText = (title: string, problem: BillProblem): string => `${title} ${NEWS[problem]}`;

/** The same for a bill that is one order, which may have been placed while its checkout was open. */
export function orderProblem(order: LooseRecord, shownTotalMinor: number): BillProblem | null {
  if (isCalledOff(order)) return 'gone';
  if (!isUnpaid(order)) return 'paid';
  return order.customer_total_amount === shownTotalMinor ? null : 'changed';
}
