// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { openUnpaidCheckout } from '@/payments/data/unpaidHandOff';
import { patchSession } from '@/session/data/sessionStore';
import { type Till, TillContext } from '@/session/view/useTill';
import { ScreenVisibleContext } from '@/ui/screens/screenVisibility';
import { loadTableCheckout, type TableCheckoutBill } from '../../data/bill/tableCheckout';
import { TableCheckout } from './TableCheckout';

vi.mock('../../data/bill/tableCheckout');
vi.mock('@/payments/view/charge/ChargeScreen', () => ({ ChargeScreen: () => 'Create charge' }));

const till = { restaurant: { id: 'r1' }, register: {}, staff: {} } as Till;

function Floor({ isVisible = true }) {
  const [isPaying, setIsPaying] = useState(true);
  return (
    <ScreenVisibleContext value={isVisible}>
      <TillContext value={till}>
        {isPaying && <TableCheckout sessionId="s1" tableName="T4" onClose={() => setIsPaying(false)} />}
      </TillContext>
    </ScreenVisibleContext>
  );
}

it.each([
  { meanwhile: 'wait', opens: true },
  { meanwhile: 'go to another screen', opens: false },
  { meanwhile: 'pay a single ticket', opens: false },
])('a bill that is slow to come opens over nothing else: staff $meanwhile', async ({ meanwhile, opens }) => {
  patchSession({ selectedRestaurant: till.restaurant });
  const answer = deferred<TableCheckoutBill>();
  vi.mocked(loadTableCheckout).mockReset().mockReturnValue(answer.promise);
  const { rerender } = render(<Floor />);
  await vi.waitUntil(() => vi.mocked(loadTableCheckout).mock.lastCall);
  if (meanwhile === 'go to another screen') rerender(<Floor isVisible={false} />);
  if (meanwhile === 'pay a single ticket') act(() => openUnpaidCheckout({ orderId: 'o1' }));
  await act(async () => answer.resolve({ ...till, tab: {}, entries: [] } as unknown as TableCheckoutBill));
  expect(screen.queryByText('Create charge') !== null).toBe(opens);
});
