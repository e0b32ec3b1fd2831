import { getSupabaseClient } from '@/backend/client';
import { answerOf, callRpc, firstRow } from '@/backend/rpc';
import { compareNatural } from '@/lib/collections';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';
import { type TableSessionRow, tablesOfSession } from '../model/tableSession';
import { type SessionRef, type StaffRequest, sessionParams, staffRequestParams } from './sessionParams';
import { callForTicket, loadSessionTickets } from './sessionTicketApi';

export type NamedTable = { id: string; name: string };

const callForSession = async (name: string, params: object) =>
  firstRow(await callRpc(name, params)) as TableSessionRow;

export function joinTables(restaurantId: string, tableIds: readonly string[], request: StaffRequest) {
  const params = { p_restaurant_id: restaurantId, p_table_ids: tableIds, ...staffRequestParams(request) };
  return callForSession('join_pos_tables', params);
}

export async function loadSeparationOptions(restaurantId: string, session: TableSessionRow) {
  const ownTables = getSupabaseClient()
    .from('restaurant_tables')
    .select('id,name')
    .eq('restaurant_id', restaurantId)
    .in('id', tablesOfSession(session));
  const [tickets, tables] = await Promise.all([
    loadSessionTickets({ restaurantId, sessionId: session.id }),
    answerOf(ownTables) as Promise<NamedTable[]>,
  ]);
  return { hasTickets: tickets.length > 0, tables: tables.sort((a, b) => compareNatural(a.name, b.name)) };
}

/** The table named keeps the session and its tickets. */
export function separateTables(session: SessionRef, tableId: string) {
  return callForSession('separate_pos_tables', { ...sessionParams(session), p_table_id: tableId });
}

export async function moveTableSession(session: SessionRef, tableId: string) {
  await callRpc('move_pos_table_session', { ...sessionParams(session), p_table_id: tableId });
}

export async function moveSessionTicket(session: SessionRef, tabId: string, tableId: string) {
  await callRpc('move_pos_session_ticket', {
    ...sessionParams(session),
    p_tab_id: tabId,
    p_table_id: tableId,
  });
}

/** In turn: a change of its type that came later would take the tab away from the table again. */
export function assignQuickTabToTable(
  restaurantId: string,
  tabId: string,
  tableId: string,
  guestCount: number,
) {
  const params = {
    p_restaurant_id: restaurantId,
    p_tab_id: tabId,
    p_table_id: tableId,
    p_guest_count: guestCount,
  };
  return queueTabEditRequest(() => callForTicket('assign_pos_quick_tab_table', params));
}
