// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { draftToOpen } from '@/app/session/data/handOffs';
import { patchSession } from '@/app/session/data/sessionStore';
import { type Till, TillContext } from '@/app/session/view/useTill';
import { deferred } from '@/lib/deferred';
import type { Tab } from '@/order/model/tab';
import { RetainedScreen } from '@/ui/screens/RetainedScreen';
import { openSessionTicket } from '../../data/sessionTicketApi';
import type { SessionTickets } from '../../data/sessionTickets';
import { useTicketActions } from './useTicketActions';

vi.mock('../../data/sessionTicketApi');

const till = { restaurant: { id: 'r1' }, register: {}, staff: {} } as Till;
const list = { session: { restaurantId: 'r1', sessionId: 's1' }, setError() {} } as unknown as SessionTickets;
const ticket = { id: 'ticket' } as Tab;

beforeEach(() => {
  patchSession({ selectedRestaurant: till.restaurant });
  draftToOpen.clear();
});

it.each([
  { meanwhile: 'wait', opened: { tab: ticket } },
  { meanwhile: 'open another table', opened: null },
  { meanwhile: 'go to another screen', opened: null },
])('a new ticket that is answered late interrupts no other order: staff $meanwhile', async (each) => {
  const answer = deferred<Tab>();
  vi.mocked(openSessionTicket).mockReturnValue(answer.promise);
  let isVisible = true;
  const wrapper = ({ children }: { children: ReactNode }) => (
    <RetainedScreen active={isVisible}>
      <TillContext value={till}>{children}</TillContext>
    </RetainedScreen>
  );
  const { result, rerender, unmount } = renderHook(() => useTicketActions(list, 'T4', () => {}), { wrapper });
  act(() => void result.current.createTicket());
  if (each.meanwhile === 'open another table') unmount();
  isVisible = each.meanwhile !== 'go to another screen';
  if (each.meanwhile !== 'open another table') rerender();
  await act(async () => answer.resolve(ticket));
  if (each.opened) expect(draftToOpen.get()).toMatchObject(each.opened);
  else expect(draftToOpen.get()).toBeNull();
});
