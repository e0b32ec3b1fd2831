// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { navigation, showScreen } from '@/session/data/navigation';
import { patchSession } from '@/session/data/sessionStore';
import { type Till, TillContext } from '@/session/view/useTill';
import { draftToOpen } from '@/tabs/data/handOffs';
import type { Tab } from '@/tabs/model/tab';
import { openSessionTicket } from '../../data/sessionTicketApi';
import type { SessionTickets } from '../../data/sessionTickets';
import { useTicketActions } from './useTicketActions';

vi.mock('../../data/sessionTicketApi');

const till = { restaurant: { id: 'r1' }, register: {}, staff: {} } as Till;
const list = { session: { restaurantId: 'r1', sessionId: 's1' }, setError() {} } as unknown as SessionTickets;
const ticket = { id: 'ticket' } as Tab;

const renderActions = () =>
  renderHook(() => useTicketActions(list, { tableName: 'T4', onEnded() {} }), {
    wrapper: ({ children }) => <TillContext value={till}>{children}</TillContext>,
  }).result;

beforeEach(() => {
  patchSession({ selectedRestaurant: till.restaurant });
  draftToOpen.clear();
  showScreen('restaurant-floor');
});

it.each([
  { meanwhile: 'wait', opened: ticket, screen: 'restaurant' },
  { meanwhile: 'go to another screen', opened: undefined, screen: 'kds' },
])('a new ticket comes up on the order screen if staff wait for it: they $meanwhile', async (each) => {
  const answer = deferred<Tab>();
  vi.mocked(openSessionTicket).mockReturnValue(answer.promise);
  const actions = renderActions();
  act(() => void actions.current.createTicket());
  if (each.meanwhile !== 'wait') showScreen('kds');
  await act(async () => answer.resolve(ticket));
  expect(draftToOpen.get()?.tab).toBe(each.opened);
  expect(navigation.get().screen).toBe(each.screen);
});

it('asks for the same ticket when "New ticket" is pressed again after a failure', async () => {
  vi.mocked(openSessionTicket).mockReset().mockRejectedValue(new Error('Connection unavailable'));
  const actions = renderActions();
  for (const _ of [1, 2]) await act(() => actions.current.createTicket());
  const [first, second] = vi.mocked(openSessionTicket).mock.calls.map(([, { requestId }]) => requestId);
  expect(second).toBe(first);
});
