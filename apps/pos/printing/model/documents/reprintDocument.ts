import type { PrintDocument } from './printDocument';

const REPRINT_LABEL = '*** REPRINT ***';

/** A labelled copy. It prints as it stands: it is neither rebuilt from its order nor claimed. */
export function reprintDocument(document: PrintDocument, notes: string[] = []): PrintDocument {
  const { checkout, onlineOrderId, onlineIsTest, rows, lines, ...copy } = document;
  const head = [{ text: REPRINT_LABEL, bold: true, center: true }, ...notes.map((text) => ({ text }))];
  return { ...copy, rows: rows && [...head, ...rows], lines: [REPRINT_LABEL, ...notes, ...lines] };
}
