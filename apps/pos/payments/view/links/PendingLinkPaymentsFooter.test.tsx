// @vitest-environment jsdom
import { act } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createStore } from '@/lib/store';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import type { PendingPaymentSession } from '../../data/links/linkSession';
import { openPaymentLink } from '../../data/links/pendingLinks';
import { PendingLinkPaymentsFooter } from './PendingLinkPaymentsFooter';

const { shown } = vi.hoisted(() => ({ shown: { sessions: [] as unknown[] } }));
vi.mock('../../data/links/pendingLinks', () => ({
  pendingLinks: { get: () => shown, subscribe: () => () => {} },
  footerSessionsOf: () => shown.sessions,
  dismissFooterPayment: vi.fn(),
  openPaymentLink: vi.fn(),
}));

const linkOf = (id: string, details = {}) =>
  ({
    payment: {
      tab: { id, tabNumber: id, currency: 'GBP', ...details },
      delivery: 'sms',
      totalAmountMinor: 850,
    },
    state: createStore({ delivery: 'sms', live: {}, busy: false, error: '', outdated: false }),
  }) as unknown as PendingPaymentSession;

it('opens no payment that has just come under the finger because another was paid', () => {
  const [first, second, third] = ['1', '2', '3'].map((id) => linkOf(id));
  shown.sessions = [first, second, third];
  const footer = () => (
    <TouchGate judge={tapGuard}>
      <PendingLinkPaymentsFooter height={58} />
    </TouchGate>
  );
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { rerender, getAllByRole } = renderUi(footer());
  shown.sessions = [second, third];
  rerender(footer());
  act(() => void vi.advanceTimersByTime(250));
  touch(getAllByRole('button')[1]!.ariaLabel!);
  expect(openPaymentLink).not.toHaveBeenCalled();
});

it("calls a table's link by its table: each has a ticket #1, whatever its number among the day's orders", () => {
  const ofTable = { fulfillmentType: 'dine_in', displayName: 'T4', sessionTicketNumber: 1 };
  shown.sessions = [linkOf('2', ofTable), linkOf('3')];
  const { getAllByRole } = renderUi(<PendingLinkPaymentsFooter height={58} />);
  expect(getAllByRole('button').map(({ textContent }) => textContent)).toEqual([
    'Paylink T4 #1£8.50',
    'Paylink #3£8.50',
  ]);
});
