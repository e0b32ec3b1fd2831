// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { createStore } from '@/lib/store';
import { renderUi } from '@/ui/testing/renderUi';
import type { PendingPaymentSession } from '../../data/links/linkSession';
import { PendingLinkPaymentsFooter } from './PendingLinkPaymentsFooter';

/**
 * Vitest moves vi.mock above the imports, so what its factory uses must be hoisted as well. The
 * list sits in an object so that a test can replace it and the mock still finds the new one.
 */
const { shown } = vi.hoisted(() => ({ shown: { sessions: [] as unknown[] } }));
vi.mock('../../data/links/pendingLinks', () => ({
  pendingLinks: { get: () => shown, subscribe: () => () => {} },
  footerSessionsOf: () => shown.sessions,
  dismissFooterPayment: vi.fn(),
  openPaymentLink: vi.fn(),
}));

/**
 * The id doubles as the tab number, so linkOf('3') reads "#3". The cast allows a session with
 * little more than what a pill reads.
 */
const linkOf = (id: string, details = {}) =>
  ({
    payment: {
      tab: { id, tabNumber: id, currency: 'GBP', ...details },
      delivery: 'sms',
      totalAmountMinor: 850,
    },
    state: createStore({ delivery: 'sms', live: {}, busy: false, error: '', outdated: false }),
  }) as unknown as PendingPaymentSession;

// The table's tab has the number 2, yet its pill must read "T4 #1". The 850 minor units print as
// £8.50.
it("calls a table's link by its table: each has a ticket #1, whatever its number among the day's orders", () => {
  const ofTable = { fulfillmentType: 'dine_in', displayName: 'T4', sessionTicketNumber: 1 };
  shown.sessions = [linkOf('2', ofTable), linkOf('3')];
  const { getAllByRole } = renderUi(<PendingLinkPaymentsFooter height={58} />);
  expect(getAllByRole('button').map(({ textContent }) => textContent)).toEqual([
    'Paylink T4 #1£8.50',
    'Paylink #3£8.50',
  ]);
});
