import { markedRows } from './documentRows';
import { type PrintDocument, rowLines, rowsOf } from './printDocument';

const REPRINT_LABEL = '*** REPRINT ***';

/** A labelled copy. It prints as it stands: it is neither rebuilt from its order nor claimed. */
export function reprintDocument(document: PrintDocument, notes: string[] = []): PrintDocument {
  const { checkout, orderIds, onlineOrderId, onlineIsTest, rows, lines, ...copy } = document;
  const head = [{ text: REPRINT_LABEL, bold: true, center: true }, ...notes.map((text) => ({ text }))];
  return { ...copy, rows: rows && [...head, ...rows], lines: [REPRINT_LABEL, ...notes, ...lines] };
}

/** For a ticket that comes out beside another of the same order. Its mark outlasts a rebuilding. */
export function secondTicket(document: PrintDocument): PrintDocument {
  const { checkout } = document;
  const rows = markedRows(rowsOf(document));
  const order = checkout && { ...checkout.order, mayBeSecondTicket: true };
  return { ...document, rows, lines: rowLines(rows), checkout: order && { ...checkout, order } };
}
