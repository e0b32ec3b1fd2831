/*
 * Loads the tickets of a table session and opens or unfires single ones. Tickets come from two
 * places, the orders and the session's drafts, and `loadSessionTickets` reads both at once and
 * merges them; if either read fails, there is no result. The calls that change a ticket answer
 * with its tab.
 */
import { getSupabaseClient } from '@/backend/client';
import { answerOf, callRpc, firstRow } from '@/backend/rpc';
import { type Tab, type TabRow, tabFromRow } from '@/tabs/model/tab';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { draftTicket, mergeTickets, type SessionTicket } from '../model/sessionTicket';
import { type SessionRef, type StaffRequest, sessionParams, staffRequestParams } from './sessionParams';

const PAGE_ROWS = 200;
/**
 * A column added here belongs in `SessionTicket` too, as `loadOrders` casts the rows without
 * checking them.
 */
const ORDER_COLUMNS: string = [
  'id,order_number,daily_order_number,session_ticket_number,status,payment_status,currency,customer_total_amount',
  'placed_at,pos_tab_id,table_session_id,kds_completed_at,kds_revision,fulfillment_snapshot',
  'order_items(id,title_snapshot,quantity,line_total_amount,position,kds_status,configuration_snapshot)',
].join(',');

type DraftRow = { tab: TabRow; draft?: { items?: TabDraftItem[] } };

/** For the functions that answer the tab of a ticket. */
export async function callForTicket(name: string, params: object): Promise<Tab> {
  return tabFromRow(firstRow(await callRpc(name, params)) as TabRow);
}

async function loadOrders({ restaurantId, sessionId }: SessionRef, signal?: AbortSignal) {
  const orders: SessionTicket[] = [];
  // Goes on while every page so far was full. For 450 orders the length is 200, 400, then 450
  // against an offset of 600, which ends it; exactly 200 orders cost one more, empty page.
  for (let offset = 0; orders.length === offset; offset += PAGE_ROWS) {
    // Ordering by id as well settles orders placed at the same time, which could otherwise appear
    // on two pages or on none. The range includes both ends, so the first page is 0 to 199.
    const page = getSupabaseClient()
      .from('orders')
      .select(ORDER_COLUMNS)
      .eq('restaurant_id', restaurantId)
      .eq('table_session_id', sessionId)
      .order('placed_at')
      .order('id')
      .range(offset, offset + PAGE_ROWS - 1);
    orders.push(...((await answerOf(page, signal)) as SessionTicket[]));
  }
  return orders;
}

async function loadDrafts(session: SessionRef, signal?: AbortSignal) {
  const rows = await callRpc('get_pos_session_draft_tickets', sessionParams(session), signal);
  return ((rows ?? []) as DraftRow[]).map(({ tab, draft }) =>
    draftTicket(session.sessionId, tabFromRow(tab), draft?.items ?? []),
  );
}

export async function loadSessionTickets(
  session: SessionRef,
  signal?: AbortSignal,
): Promise<SessionTicket[]> {
  return mergeTickets(...(await Promise.all([loadOrders(session, signal), loadDrafts(session, signal)])));
}

export function openSessionTicket(session: SessionRef, request: StaffRequest): Promise<Tab> {
  return callForTicket('open_pos_session_ticket', {
    ...sessionParams(session),
    ...staffRequestParams(request),
  });
}

export function unfireSessionTicket(restaurantId: string, orderId: string, staffId: string): Promise<Tab> {
  return callForTicket('unfire_pos_ticket', {
    p_restaurant_id: restaurantId,
    p_order_id: orderId,
    p_staff_id: staffId,
  });
}
