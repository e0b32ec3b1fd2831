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

const linkOf = (id: string) =>
  ({
    payment: { tab: { id, tabNumber: id, currency: 'GBP' }, delivery: 'sms', totalAmountMinor: 850 },
    state: createStore({ delivery: 'sms', live: {}, busy: false, error: '', outdated: false }),
  }) as unknown as PendingPaymentSession;

it('opens no payment that has just come under the finger because another was paid', () => {
  const [first, second, third] = ['1', '2', '3'].map(linkOf);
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
