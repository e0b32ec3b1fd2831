import type { DeliveryDetails, OrderType } from './tabTypes';
import { type TicketCourse, ticketCourses } from './ticketCourses';

/** "standard" is a dine-in ticket, "quick" every other order. */
export type TabKind = 'standard' | 'quick';

/** An open order, but for its dishes and what staff enter beside them: those are its `TabDraft`. Amounts are in minor units. */
export type Tab = {
  id: string;
  registerId: string;
  registerDayId?: string;
  tabNumber: number;
  sessionTicketNumber?: number;
  /** The party at whose table it is, from a backend that says so. */
  tableSessionId?: string;
  /** A table ticket carries its table's name here. */
  displayName: string | null;
  guestCount: number;
  /** "open" while it is an editable draft, "voided" once voided. */
  status: string;
  currency: string;
  subtotalAmount: number;
  discountAmount: number;
  taxAmount: number;
  serviceChargeAmount: number;
  totalAmount: number;
  ticketCount: number;
  fulfillmentType: OrderType;
  deliveryDetails: DeliveryDetails | null;
  /** The customer's details as last entered, kept while the order has another type. */
  savedFulfillmentDetails: DeliveryDetails | null;
  fireScheduledAt: string | null;
  fireCourse: TicketCourse | null;
  /** It was taken back from the kitchen, which may still have its ticket on paper. Not every backend says so. */
  mayHaveTicket?: boolean;
  openedByStaffId: string;
  openedByStaffName: string;
  openedAt: string;
  updatedAt: string;
};

/** A row of the table `tabs`, or the tab object that a backend function answers. */
export type TabRow = {
  id: string;
  register_id: string;
  register_day_id?: unknown;
  tab_number: number;
  session_ticket_number?: unknown;
  table_session_id?: unknown;
  kind?: string;
  display_name?: string | null;
  guest_count: number;
  status: string;
  currency: string;
  subtotal_amount: number;
  discount_amount: number;
  tax_amount: number;
  service_charge_amount: number;
  total_amount: number;
  ticket_count?: number | string | null;
  fulfillment_type?: OrderType | null;
  delivery_details?: DeliveryDetails | null;
  saved_fulfillment_details?: DeliveryDetails | null;
  fire_scheduled_at?: unknown;
  fire_course?: unknown;
  may_have_ticket?: unknown;
  opened_by_staff_id: string;
  opened_by_staff_name: string;
  opened_at: string;
  updated_at: string;
};

/** The order type of a tab or draft that names none. */
export function defaultOrderType(kind: unknown): OrderType {
  return kind === 'standard' ? 'dine_in' : 'to_go';
}

export function tabFromRow(row: TabRow): Tab {
  return {
    id: row.id,
    registerId: row.register_id,
    ...(typeof row.register_day_id === 'string' && { registerDayId: row.register_day_id }),
    tabNumber: row.tab_number,
    ...(typeof row.session_ticket_number === 'number' && { sessionTicketNumber: row.session_ticket_number }),
    ...(typeof row.table_session_id === 'string' && { tableSessionId: row.table_session_id }),
    displayName: row.display_name ?? null,
    guestCount: row.guest_count,
    status: row.status,
    currency: row.currency,
    subtotalAmount: row.subtotal_amount,
    discountAmount: row.discount_amount,
    taxAmount: row.tax_amount,
    serviceChargeAmount: row.service_charge_amount,
    totalAmount: row.total_amount,
    ticketCount: Number(row.ticket_count ?? 0),
    fulfillmentType: row.fulfillment_type ?? defaultOrderType(row.kind),
    deliveryDetails: row.delivery_details ?? null,
    savedFulfillmentDetails: row.saved_fulfillment_details ?? row.delivery_details ?? null,
    fireScheduledAt: typeof row.fire_scheduled_at === 'string' ? row.fire_scheduled_at : null,
    fireCourse: ticketCourses.find((course) => course === row.fire_course) ?? null,
    ...(typeof row.may_have_ticket === 'boolean' && { mayHaveTicket: row.may_have_ticket }),
    openedByStaffId: row.opened_by_staff_id,
    openedByStaffName: row.opened_by_staff_name,
    openedAt: row.opened_at,
    updatedAt: row.updated_at,
  };
}

/** Every other tab is a counter order. */
export function isTableTicket(tab: Pick<Tab, 'fulfillmentType' | 'displayName'>): boolean {
  return tab.fulfillmentType === 'dine_in' && Boolean(tab.displayName);
}

/** It waits for its timer, or has become an order: the backend takes no more changes to it. */
export const isSealed = (tab: Tab): boolean => Boolean(tab.fireScheduledAt) || tab.status !== 'open';

/** What is stored does not count: a late save can bring back the kind that a tab had before it changed its type. */
export function tabKindOf(orderType?: OrderType): TabKind {
  return orderType === 'dine_in' ? 'standard' : 'quick';
}

export type VoidReason = 'comp' | 'dine_and_dash' | 'other';
