import { byPosition } from '@/lib/collections';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { randomBase36 } from '@/lib/randomText';
import { cleanText, type PrintDocument } from '@/printing/model/documents/printDocument';
import { PRINT_JOB_PLACEHOLDER, type ReceiptRow, rowsIf } from '@/printing/model/receipt/receiptRow';
import { isCalledOff } from '@/tabs/model/placedOrder';
import { type SessionTicket, ticketsTotal, ticketTitle, unpaidTotal } from './sessionTicket';

export type SessionPrintInput = {
  restaurantId: string;
  restaurantName: string;
  restaurantCallsign?: string;
  sessionId: string;
  tableName: string;
  note: string;
  tickets: readonly SessionTicket[];
  singleTicket: boolean;
};

export const noteRows = (note: string) => rowsIf(note, { text: `NOTE: ${note}`, gap: 12 });

/** The plain-text form of a table's documents, which has no rules. */
export function tableLines(rows: readonly ReceiptRow[]): string[] {
  return rows.map((row) => cleanText([row.text, row.right].filter(Boolean).join('  '))).filter(Boolean);
}

const inWords = (status: string) => status.replaceAll('_', ' ');

function ticketRows(ticket: SessionTicket, tableName: string): ReceiptRow[] {
  const money = (amount: number) => formatMinorCurrency(amount, ticket.currency);
  const payment = ticket.payment_status === 'payment_confirmed' ? 'Paid' : inWords(ticket.payment_status);
  return [
    { text: ticketTitle(ticket, tableName), bold: true, size: 22, gap: 8 },
    { text: `${inWords(ticket.status)} · ${payment}`, gap: 8 },
    ...byPosition(ticket.order_items).map((item) => ({
      text: `${item.quantity} × ${item.title_snapshot}`,
      right: money(item.line_total_amount),
      padding: 8,
    })),
    ...rowsIf(ticket.order_items.length === 0, { text: 'No items yet', padding: 8 }),
    {
      text: isCalledOff(ticket) ? 'Excluded from total' : 'Ticket total',
      right: money(ticket.customer_total_amount),
      bold: true,
      gap: 12,
    },
    { rule: true, gap: 12 },
  ];
}

/** The summary of a table's tab, or one of its tickets. Every call makes a new print job. */
export function sessionTicketDocument(input: SessionPrintInput): PrintDocument {
  const { tickets, tableName, singleTicket } = input;
  const currency = tickets[0]?.currency;
  if (tickets.length === 0) throw new Error('There are no tickets to print.');
  if (tickets.some((ticket) => ticket.currency !== currency))
    throw new Error('Tickets have different currencies and cannot be totalled together.');

  const total = ticketsTotal(tickets.filter((ticket) => !isCalledOff(ticket)));
  const due = unpaidTotal(tickets);
  const sum = (text: string, amount: number) => ({
    text,
    right: formatMinorCurrency(amount, currency),
    bold: true,
    size: 26,
    gap: 18,
  });
  const footer = [PRINT_JOB_PLACEHOLDER, input.restaurantCallsign?.trim()].filter(Boolean).join(' · ');
  const rows: ReceiptRow[] = [
    { text: input.restaurantName, bold: true, center: true, size: 28, gap: 12 },
    { text: `${tableName} · ${singleTicket ? 'TICKET' : 'TAB SUMMARY'}`, bold: true, center: true, gap: 18 },
    ...tickets.flatMap((ticket) => ticketRows(ticket, tableName)),
    ...noteRows(input.note),
    sum(singleTicket ? 'Total' : 'Tab total', total),
    // Guests who pay apart leave the others with a bill that is larger than what they owe.
    ...rowsIf(due > 0 && due < total, sum('Left to pay', due)),
    { text: footer, center: true, size: 20, gap: 24 },
  ];
  return {
    restaurantId: input.restaurantId,
    kind: 'receipt',
    printType: 'summary',
    reference: tableName,
    dedupKey: `session-print:${input.sessionId}:${Date.now()}:${randomBase36()}`,
    rows,
    lines: tableLines(rows),
  };
}
