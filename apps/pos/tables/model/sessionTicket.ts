import { storedConfiguration } from '@/item-config/model/storedConfiguration';
import { backendNow } from '@/lib/backendTime';
import { byPosition, compareText, sumBy } from '@/lib/collections';
import type { ShownLine } from '@/tabs/model/lineSummaryRows';
import { isCalledOff } from '@/tabs/model/placedOrder';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';

export type TicketItem = {
  id: string;
  title_snapshot: string;
  quantity: number;
  line_total_amount: number;
  position: number;
  kds_status: string | null;
  configuration_snapshot: unknown;
};

/** One ticket of a table session: an order, or a draft tab in the shape of one. */
export type SessionTicket = {
  /** The order's id, or "draft:" and the tab's. */
  id: string;
  order_number: string;
  daily_order_number: number | null;
  session_ticket_number: number | null;
  /** An order's status, or "draft" or "scheduled". */
  status: string;
  payment_status: string;
  currency: string;
  customer_total_amount: number;
  placed_at: string;
  pos_tab_id: string | null;
  table_session_id: string | null;
  kds_completed_at: string | null;
  kds_revision?: number;
  fulfillment_snapshot: { course?: string | null; unfired_at?: string; running_tab?: unknown } | null;
  order_items: TicketItem[];
  draftTab?: Tab;
};

export type TicketStatus = 'Draft' | 'Scheduled' | 'Declined' | 'Ready' | 'Fired' | 'In progress';

export function draftTicket(sessionId: string, tab: Tab, lines: readonly TabDraftItem[]): SessionTicket {
  return {
    id: `draft:${tab.id}`,
    order_number: String(tab.tabNumber),
    daily_order_number: null,
    session_ticket_number: tab.sessionTicketNumber ?? null,
    status: tab.fireScheduledAt ? 'scheduled' : 'draft',
    payment_status: 'not_paid',
    currency: tab.currency,
    customer_total_amount: tab.totalAmount,
    placed_at: tab.openedAt,
    pos_tab_id: tab.id,
    table_session_id: sessionId,
    kds_completed_at: null,
    fulfillment_snapshot: { course: tab.fireCourse },
    order_items: lines.map((line, position) => ({
      id: line.id,
      title_snapshot: line.title,
      quantity: line.quantity,
      line_total_amount: line.totalMinor,
      position,
      kds_status: null,
      configuration_snapshot: line,
    })),
    draftTab: tab,
  };
}

/** Oldest first. A tab that fired between the two reads is listed once, as its order. */
export function mergeTickets(orders: readonly SessionTicket[], drafts: readonly SessionTicket[]) {
  const live = orders.filter((order) => !order.fulfillment_snapshot?.unfired_at);
  const firedTabIds = new Set(live.map((order) => order.pos_tab_id));
  return [...live, ...drafts.filter((draft) => !firedTabIds.has(draft.pos_tab_id))].sort(
    (a, b) => compareText(a.placed_at, b.placed_at) || compareText(a.id, b.id),
  );
}

export function ticketStatus(ticket: SessionTicket, now = backendNow()): TicketStatus {
  const { status, order_items: items, kds_completed_at: completedAt } = ticket;
  if (status === 'draft') return 'Draft';
  if (status === 'scheduled') return 'Scheduled';
  if (status === 'declined') return 'Declined';
  const isAllReady = items.length > 0 && items.every((item) => item.kds_status === 'ready');
  if (isAllReady || (completedAt && Date.parse(completedAt) <= now)) return 'Ready';
  const isUntouched =
    !ticket.kds_revision && items.every((item) => (item.kds_status || 'pending') === 'pending');
  return ticket.table_session_id && status === 'accepted' && isUntouched ? 'Fired' : 'In progress';
}

export const ticketNumber = (ticket: SessionTicket): number | string =>
  ticket.session_ticket_number ?? ticket.daily_order_number ?? ticket.order_number;

/** "T4 Mains #3" */
export const ticketTitle = (ticket: SessionTicket, tableName: string): string =>
  [tableName, ticket.fulfillment_snapshot?.course, `#${ticketNumber(ticket)}`].filter(Boolean).join(' ');

const isUnpaid = (ticket: SessionTicket) => ticket.payment_status === 'not_paid' && !isCalledOff(ticket);

/** Whether the table's "Pay" covers it. */
export const isPayable = (ticket: SessionTicket): boolean =>
  !!ticket.pos_tab_id && isUnpaid(ticket) && ticket.order_items.length > 0;

/** The one thing that can be done next with a ticket, besides moving and printing it. */
export function ticketAction(ticket: SessionTicket, status: TicketStatus): 'edit' | 'unfire' | 'pay' | null {
  if (ticket.draftTab) return status === 'Scheduled' ? null : 'edit';
  if (!isUnpaid(ticket)) return null;
  // What guests have ordered without a tab has no draft to go back to.
  return status === 'Fired' && ticket.pos_tab_id ? 'unfire' : 'pay';
}

export const ticketsTotal = (tickets: readonly SessionTicket[]): number =>
  sumBy(tickets, (ticket) => ticket.customer_total_amount);

export const unpaidTotal = (tickets: readonly SessionTicket[]): number =>
  ticketsTotal(tickets.filter(isUnpaid));

/** What guests have run up by themselves, without a tab, and so outside the bill. */
export function runningTabTotal(tickets: readonly SessionTicket[]): number {
  return ticketsTotal(
    tickets.filter(
      ({ pos_tab_id, fulfillment_snapshot, payment_status, status }) =>
        !pos_tab_id &&
        fulfillment_snapshot?.running_tab &&
        payment_status === 'not_paid' &&
        ['accepted', 'in_delivery', 'delivered'].includes(status),
    ),
  );
}

export const ticketLines = (ticket: SessionTicket): ShownLine[] =>
  byPosition(ticket.order_items).map(({ configuration_snapshot, ...item }) => ({
    ...storedConfiguration(configuration_snapshot),
    id: item.id,
    title: item.title_snapshot,
    quantity: item.quantity,
    totalMinor: item.line_total_amount,
  }));
