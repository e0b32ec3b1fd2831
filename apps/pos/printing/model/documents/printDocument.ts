import type { DeliveryDetails, OrderType } from '@/tabs/model/tabTypes';
import type { ReceiptDesign } from '../receipt/receiptDesign';
import type { ReceiptRow } from '../receipt/receiptRow';
import type { PrintedPayment } from './printedPayment';

export type DocumentKind = 'receipt' | 'kitchen';

/** Lets a printer exclude a family of documents; "z-report" routes to the report role instead. */
export type PrintType = OrderType | 'summary' | 'qr' | 'z-report';

export type OrderPrintItem = {
  quantity: number;
  title: string;
  /** The line's total after its discount, in minor units. */
  total: number;
  expedited: boolean;
  /** Compact, for kitchen tickets. */
  detailRows?: ReceiptRow[];
  /** Itemised, for customer copies. */
  customerDetailRows?: ReceiptRow[];
  /** Printed only where a snapshot has no rows. */
  details: string[];
};

/** An order frozen for printing. It is stored as JSON in print jobs, payment links and scheduled fires. */
export type OrderPrintSnapshot = {
  restaurantId: string;
  restaurantName: string;
  restaurantCallsign?: string;
  merchantAddress?: string;
  /** Absent, times print in the device's zone. */
  timezone?: string;
  placedAt: string;
  /** Empty for an order that came from the backend. */
  tabId: string;
  tabNumber?: number;
  tabLabel: string;
  /** The printed word, such as "TAKEAWAY". */
  fulfillment: string;
  delivery?: DeliveryDetails;
  staffName: string;
  note: string;
  isTest: boolean;
  currency: string;
  subtotal: number;
  deliveryFee: number;
  taxLabel: string;
  items: OrderPrintItem[];
  isOnlineOrder?: boolean;
  /** Replaces the fulfilment word and number. */
  ticketTitle?: string;
  logoUrl?: string;
  scheduledFor?: string | null;
  utensils?: boolean;
  /** It was taken back from the kitchen, which may still have its first ticket. */
  mayBeSecondTicket?: boolean;
};

/** What an order's page is made from. */
export type PrintedOrder = { order: OrderPrintSnapshot; payment: PrintedPayment };

/** What every feature hands to printing. It is stored as JSON in each of its jobs. */
export type PrintDocument = {
  restaurantId: string;
  kind: DocumentKind;
  /** The job's name in job lists. */
  reference: string;
  printType?: PrintType;
  /** Unique per restaurant: storing a document whose key is already stored adds nothing. */
  dedupKey: string;
  rows?: ReceiptRow[];
  /** The plain-text form, printed where there are no rows. */
  lines: string[];
  /** On payments' documents: the sender rebuilds the page from it with the order's current details. */
  checkout?: PrintedOrder;
  /** On fired tickets, which the backend keeps until their tablet asks. */
  firedAt?: string;
  /** On automatic online prints: the order to claim before anything is printed. */
  onlineOrderId?: string;
  onlineIsTest?: boolean;
  /** Prints in the built-in look at this size, whatever the printer's style. */
  fixedTextSize?: 'small';
  /** Prints with this design instead of the printer's style. */
  testReceiptDesign?: ReceiptDesign;
  /** On a QR payment slip: the unpaid customer copy that follows it. */
  customerCopy?: PrintDocument;
};

/** Blanks out control characters, which a printer would take for commands. */
export function cleanText(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is being removed
  return text.replace(/[\u0000-\u001f\u007f-\u009f]/g, ' ');
}

/** The plain-text form of a page. */
export function rowLines(rows: ReceiptRow[]): string[] {
  return rows.map((row) =>
    row.rule ? '-'.repeat(28) : cleanText([row.text, row.right].filter(Boolean).join(': ')),
  );
}

/** A document's rows, made from its lines when it has none. */
export function rowsOf(document: PrintDocument): ReceiptRow[] {
  return document.rows ?? document.lines.map((text) => ({ text }));
}
