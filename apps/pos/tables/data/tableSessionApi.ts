/*
 * Reads the table sessions of a restaurant and sends changes made to them. Direct reads go through
 * `sessionsOf`, which ties each query to one restaurant, while the changes are calls to database
 * functions. `loadTableSessions` puts a session together from three reads, matched by session id.
 * A read that wants open sessions only has to ask for an empty `ended_at` itself.
 */
import { getSupabaseClient } from '@/backend/client';
import { answerOf, callRpc } from '@/backend/rpc';
import type { VoidReason } from '@/tabs/model/tab';
import type { TableSession, TicketSession } from '../model/tableSession';
import { type SessionRef, sessionParams } from './sessionParams';

type LabelRow = { session_id: string; state: string };
type QrRow = {
  session_id: string;
  guests: TableSession['qr_guests'];
  payment_status: TableSession['qr_payment_status'];
  tab_ids: TableSession['qr_tab_ids'];
};

const sessionsOf = (restaurantId: string, columns: string) =>
  getSupabaseClient().from('table_sessions').select(columns).eq('restaurant_id', restaurantId);

function bySession<Row extends { session_id: string }>(answer: unknown): Map<string, Row> {
  return new Map(((answer ?? []) as Row[]).map((row) => [row.session_id, row]));
}

/** The open sessions, oldest first. */
export async function loadTableSessions(restaurantId: string, signal?: AbortSignal): Promise<TableSession[]> {
  const columns =
    '*,table:restaurant_tables(name,room_id,qr_ordering_enabled),reservation:restaurant_reservations(guest_name)';
  // The three reads run together, and one failure fails them all. They are not one snapshot, so a
  // session may come without a label or QR row.
  const [sessions, labels, qrTables] = await Promise.all([
    answerOf(sessionsOf(restaurantId, columns).is('ended_at', null).order('started_at'), signal),
    callRpc('get_pos_table_label_statuses', { p_restaurant_id: restaurantId }, signal).then(
      bySession<LabelRow>,
    ),
    callRpc('get_pos_qr_table_guests', { p_restaurant_id: restaurantId }, signal).then(bySession<QrRow>),
  ]);
  return ((sessions ?? []) as TableSession[]).map((session) => {
    const label = labels.get(session.id);
    const qr = qrTables.get(session.id);
    // Spreading undefined adds nothing: without a label or QR row, the session row stays as it was
    // read.
    return {
      ...session,
      ...(label && { label_status: label.state }),
      ...(qr && { qr_guests: qr.guests, qr_payment_status: qr.payment_status, qr_tab_ids: qr.tab_ids }),
    };
  });
}

/**
 * Works in two steps: the function names the session that the tab belongs to, then its row is
 * read, provided it is still open. Null means that there is no such session.
 */
export async function getTicketSession(restaurantId: string, tabId: string): Promise<TicketSession | null> {
  const answer = await callRpc('get_pos_ticket_session', { p_restaurant_id: restaurantId, p_tab_id: tabId });
  if (!answer) return null;
  const { id } = answer as { id: string };
  const query = sessionsOf(restaurantId, 'table_id,display_name,table:restaurant_tables(room_id,name)');
  const row = await answerOf(query.eq('id', id).is('ended_at', null).maybeSingle());
  // Its guests may have paid since.
  if (!row) return null;
  const { table_id, display_name, table } = row as TableSession;
  // Joined tables go by their shared name, such as T5/T6; without a display name the table's own
  // name is used.
  return { id, tableName: display_name ?? table.name, tableId: table_id, roomId: table.room_id };
}

export async function setTicketGuests(
  restaurantId: string,
  tabId: string,
  guestCount: number,
): Promise<void> {
  await callRpc('set_pos_ticket_guests', {
    p_restaurant_id: restaurantId,
    p_tab_id: tabId,
    p_guest_count: guestCount,
  });
}

export async function loadSessionNote({ restaurantId, sessionId }: SessionRef, signal?: AbortSignal) {
  // Fails if the session does not exist, but also finds one that has ended.
  const row = await answerOf(sessionsOf(restaurantId, 'checkout_note').eq('id', sessionId).single(), signal);
  return (row as { checkout_note: string | null }).checkout_note ?? '';
}

export async function voidTableSession(session: SessionRef, staffId: string, reason: VoidReason) {
  await callRpc('void_pos_table_session', {
    ...sessionParams(session),
    p_staff_id: staffId,
    p_reason: reason,
  });
}

export async function clearQrTableSession(session: SessionRef, staffId: string) {
  await callRpc('clear_pos_qr_table', { ...sessionParams(session), p_staff_id: staffId });
}

/**
 * The database function takes the id as `p_session`, so `sessionParams` does not fit. The time
 * tells which call of the table was answered.
 */
export async function completeTableStaffRequest(
  { restaurantId, sessionId }: SessionRef,
  requestedAt: string,
) {
  await callRpc('complete_table_staff_request', {
    p_restaurant_id: restaurantId,
    p_session: sessionId,
    p_requested_at: requestedAt,
  });
}
