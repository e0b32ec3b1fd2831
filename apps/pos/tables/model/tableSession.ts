/** A row of `table_sessions`: one party's stay at a table, or at several joined ones. */
export type TableSessionRow = {
  id: string;
  restaurant_id: string;
  table_id: string;
  joined_table_ids: string[];
  display_name: string | null;
  guest_count: number;
  started_at: string;
  ended_at: string | null;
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
