import { compareNatural, compareText } from '@/lib/collections';
import type { TicketSession } from '@/tables/model/tableSession';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';

export type OrderCarouselPage = { tab: Tab; draft: TabDraft };

export type SeatedTicket = { tab: Tab; session: TicketSession };

const RADIUS = 3;
export const MAX_CAROUSEL_PAGES = 2 * RADIUS + 1;

export function counterOrdersInTurn(tabs: readonly Tab[]): Tab[] {
  return [...tabs].sort(
    (a, b) => a.tabNumber - b.tabNumber || compareText(a.openedAt, b.openedAt) || compareText(a.id, b.id),
  );
}

/** One ticket for each table in the current ticket's room: the current one, or else the table's newest. */
export function tableTicketsInTurn(tickets: readonly SeatedTicket[], currentTabId: string): Tab[] {
  const current = tickets.find(({ tab }) => tab.id === currentTabId);
  if (!current) return [];
  const byTable = new Map<string, SeatedTicket>();
  for (const ticket of tickets) {
    const { roomId, tableId } = ticket.session;
    const rival = byTable.get(tableId);
    if (roomId === current.session.roomId && (!rival || ticket.tab.openedAt > rival.tab.openedAt)) {
      byTable.set(tableId, ticket);
    }
  }
  byTable.set(current.session.tableId, current);
  return [...byTable.values()]
    .sort(
      ({ session: a }, { session: b }) =>
        compareNatural(a.tableName, b.tableName) || compareText(a.tableId, b.tableId),
    )
    .map(({ tab }) => tab);
}

/** The tabs near enough to the current one to have their drafts ready. An order that is not among them comes last. */
export function carouselWindow(tabs: readonly Tab[], currentTabId: string | undefined): Tab[] {
  const place = tabs.findIndex((tab) => tab.id === currentTabId);
  const index = place < 0 ? tabs.length : place;
  return tabs.slice(Math.max(0, index - RADIUS), index + RADIUS + 1);
}
