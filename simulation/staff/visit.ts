import type { Tender } from '@/payments/data/posPayments';
import type { Guest } from '../script';
import type { Till } from '../till';

const CASH_HANDED_OVER = 10_000;

/** What staff remember of serving one guest. Beyond this they know only what the screens would show them. */
export interface Visit {
  /** Also names the guest's table session, and the request for its ticket. */
  id: string;
  guest: Guest;
  till: Till;
  tabId: string | null;
  /** What the guest was asked to pay. */
  totalMinor: number;
  /** The confirmation said that this order's prints need attention. */
  wasWarned: boolean;
}

export function tenderOf({ tender, tipMinor }: Guest): Tender {
  const cashReceivedAmountMinor = tender === 'cash' ? CASH_HANDED_OVER : 0;
  return { method: tender, cashReceivedAmountMinor, tipAmountMinor: tipMinor };
}
