/**
 * One line or block of a printed page. A row is the first of these that applies: a rule, a report row
 * (`amounts`), a QR code, an image, or text.
 */
export type ReceiptRow = {
  text?: string;
  /** Right-aligned: a price or a value. May hold line breaks. */
  right?: string;
  bold?: boolean;
  /** The start of `text`, drawn in bold. */
  boldPrefix?: string;
  /** Begins a new option group, and with it a new indentation bar. */
  groupStart?: boolean;
  center?: boolean;
  /** On a scale where 23 is the page's font size. */
  size?: number;
  tall?: boolean;
  /** The large amount of a payment slip. */
  paymentAmount?: boolean;
  /** Space below the row. */
  gap?: number;
  /** Nesting level of an option line; 0 is the top level. */
  depth?: number;
  indent?: boolean;
  /** Any value but 0 pads the row on both sides. */
  padding?: number;
  header?: boolean;
  /** White on a black band. */
  inverse?: boolean;
  /** Opens the customer box, as its heading. */
  boxStart?: boolean;
  boxEnd?: boolean;
  customerDetail?: boolean;
  orderSummary?: boolean;
  /** The scheduled-time box. */
  schedule?: boolean;
  /** "brand" marks the place of the partner's artwork. */
  icon?: 'brand' | 'star' | 'alarm';
  imageUrl?: string;
  qrImage?: string;
  qrModules?: number;
  rule?: boolean;
  /** The three amount columns of a report row. */
  amounts?: [string, string, string];
  /** The first row that a design without a footer leaves out. */
  footerStart?: boolean;
  /** Where a page goes on after a footer, as one of several orders does: the first row that prints again. */
  afterFooter?: boolean;
};

/** Stands in a row's text for "Print job: 42" until the sender knows the number. */
export const PRINT_JOB_PLACEHOLDER = '{{printJob}}';

export const MAX_ROW_DEPTH = 8;
export const MAX_TEXT_LENGTH = 4000;

/** A bold top-level row of this size is a product title. */
export const PRODUCT_TITLE_SIZE = 26;

/** For spreading into a page: the rows, or none when the condition is empty, zero or false. */
export function rowsIf(condition: unknown, ...rows: ReceiptRow[]): ReceiptRow[] {
  return condition ? rows : [];
}
