import { guestsLabel } from '@/floor/model/tables/tableLabels';
import { twoDigits } from '@/lib/dateText';

/** A row of `table_sessions`: one party's stay at a table, or at several joined ones, which has not ended. */
export type TableSessionRow = {
  id: string;
  restaurant_id: string;
  table_id: string;
  joined_table_ids: string[];
  display_name: string | null;
  guest_count: number;
  started_at: string;
  /** A guest has asked for staff. */
  staff_requested_at: string | null;
};

export type TableSession = TableSessionRow & {
  table: { name: string; room_id: string; qr_ordering_enabled: boolean };
  reservation: { guest_name: string } | null;
  /** "draft", "in_progress" or "fired"; anything else is plainly occupied. */
  label_status?: string;
  qr_guests?: { guest_name: string }[];
  qr_payment_status?: string;
  qr_tab_ids?: string[];
};

/** The session that a tab belongs to. */
export type TicketSession = { id: string; tableName: string; tableId: string; roomId: string };

export function tableSessionTitle(session: TableSession | null | undefined, fallback: string): string {
  const title = session?.display_name ?? session?.table?.name ?? fallback;
  return session?.qr_payment_status ? `${title} · ${session.qr_payment_status}` : title;
}

/** The session's main table, then those joined to it. */
export const tablesOfSession = ({ table_id, joined_table_ids }: TableSessionRow): string[] => [
  table_id,
  ...joined_table_ids,
];

export function sessionAtTable(sessions: readonly TableSession[], tableId: string): TableSession | undefined {
  return sessions.find((session) => tablesOfSession(session).includes(tableId));
}

export const qrGuestNames = (session: TableSession): string[] =>
  (session.qr_guests ?? []).map(({ guest_name }) => guest_name.trim());

/** More guests may have joined by QR than staff have counted. */
export const partySize = (session: TableSession): number =>
  Math.max(session.guest_count, session.qr_guests?.length ?? 0);

/** "3 guests · Amelia Clarke" */
export function partyDetails(session: TableSession): string {
  const names = session.qr_guests?.length ? qrGuestNames(session) : [session.reservation?.guest_name.trim()];
  return [guestsLabel(partySize(session)), ...names].filter(Boolean).join(' · ');
}

/** HH:MM:SS, with hours that run past 24. */
export function elapsedText(elapsedMs: number): string {
  const seconds = Math.max(0, Math.floor(elapsedMs / 1000));
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits).join(':');
}
