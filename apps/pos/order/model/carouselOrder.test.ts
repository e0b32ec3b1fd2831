import { expect, it } from 'vitest';
import type { Tab } from '@/tabs/model/tab';
import { carouselWindow, counterOrdersInTurn, tableTicketsInTurn } from './carouselOrder';

const idsOf = (tabs: Tab[]) => tabs.map(({ id }) => id).join(' ');

it.each([
  ['5', '2 3 4 5 6 7 8'],
  ['1', '1 2 3 4'],
  ['new', '8 9 10'],
])('keeps three counter orders ready on each side of order %s', (current, ids) => {
  const tabs = [10, 9, 8, 7, 6, 5, 4, 3, 2, 1].map(
    (tabNumber) => ({ id: String(tabNumber), tabNumber }) as Tab,
  );
  expect(idsOf(carouselWindow(counterOrdersInTurn(tabs), current))).toBe(ids);
});

it("offers one ticket for each table of the current ticket's room", () => {
  const ticket = (id: string, tableName: string, openedAt: string, roomId = 'inside') => ({
    tab: { id, openedAt } as Tab,
    session: { id: tableName, tableName, tableId: tableName, roomId },
  });
  const tickets = [
    ticket('current', 'Table 10', '12:00'),
    ticket('newer-than-current', 'Table 10', '12:30'),
    ticket('older', 'Table 2', '12:05'),
    ticket('newest', 'Table 2', '12:10'),
    ticket('elsewhere', 'Table 1', '12:00', 'terrace'),
  ];
  expect(idsOf(tableTicketsInTurn(tickets, 'current'))).toBe('newest current');
});
