// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { draftToOpen, openDraft } from '@/app/session/data/handOffs';
import { navigation, showScreen } from '@/app/session/data/navigation';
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
const other = { id: 'other' } as Tab;

beforeEach(() => {
  patchSession({ selectedRestaurant: till.restaurant });
  draftToOpen.clear();
});

it.each([
  { meanwhile: 'wait', opened: ticket, screen: 'restaurant' },
  { meanwhile: 'go to another screen', opened: undefined, screen: 'kds' },
  { meanwhile: 'take a payment', opened: undefined, screen: 'restaurant-floor' },
  { meanwhile: 'choose another ticket', opened: other, screen: 'restaurant' },
])('a new ticket comes up on the order screen if staff wait for it: they $meanwhile', async (each) => {
  const answer = deferred<Tab>();
  vi.mocked(openSessionTicket).mockReturnValue(answer.promise);
  showScreen('restaurant-floor');
  let isBeingPaid = false;
  const wrapper = ({ children }: { children: ReactNode }) => (
    <RetainedScreen active={navigation.get().screen === 'restaurant-floor'}>
      <TillContext value={till}>{children}</TillContext>
    </RetainedScreen>
  );
  const { result, rerender } = renderHook(
    () => useTicketActions(list, { tableName: 'T4', isBeingPaid, onEnded() {} }),
    { wrapper },
  );
  act(() => void result.current.createTicket());
  expect(draftToOpen.get()).toBeNull();
  if (each.meanwhile === 'go to another screen') showScreen('kds');
  isBeingPaid = each.meanwhile === 'take a payment';
  if (each.meanwhile === 'choose another ticket') openDraft(other);
  rerender();
  await act(async () => answer.resolve(ticket));
  expect(draftToOpen.get()?.tab).toBe(each.opened);
  expect(navigation.get().screen).toBe(each.screen);
});

it.each([
  { after: 'a failure', goesAway: false, asksFor: 'the same ticket' },
  { after: 'a failure and work on another screen', goesAway: true, asksFor: 'another one' },
])('"New ticket" after $after asks for $asksFor', async ({ goesAway }) => {
  vi.mocked(openSessionTicket).mockReset().mockRejectedValue(new Error('Connection unavailable'));
  const wrapper = ({ children }: { children: ReactNode }) => (
    <RetainedScreen active={navigation.get().screen === 'restaurant-floor'}>
      <TillContext value={till}>{children}</TillContext>
    </RetainedScreen>
  );
  showScreen('restaurant-floor');
  const { result, rerender } = renderHook(
    () => useTicketActions(list, { tableName: 'T4', isBeingPaid: false, onEnded() {} }),
    { wrapper },
  );
  await act(() => result.current.createTicket());
  for (const screen of goesAway ? (['restaurant', 'restaurant-floor'] as const) : []) {
    showScreen(screen);
    await act(async () => rerender());
  }
  await act(() => result.current.createTicket());
  const [first, second] = vi.mocked(openSessionTicket).mock.calls.map(([, { requestId }]) => requestId);
  expect(second === first).toBe(!goesAway);
});
