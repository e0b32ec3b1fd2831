import { type ReceiptRow, rowsIf } from '../receipt/receiptRow';
import { type PrintDocument, rowsOf } from './printDocument';

const isBrandRow = (row: ReceiptRow) => row.icon === 'brand';

/** Puts the logo in the document's logo row, or at the top when it has none. */
export function applyReceiptLogo(document: PrintDocument, logo: string | null): PrintDocument {
  if (!logo) return document;
  const rows = rowsOf(document);
  const logoRow = rows.find((row) => row.imageUrl && !isBrandRow(row));
  if (!logoRow) return { ...document, rows: [{ imageUrl: logo }, ...rows] };
  return { ...document, rows: rows.map((row) => (row === logoRow ? { ...row, imageUrl: logo } : row)) };
}

/** Puts the partner's artwork at the foot of a customer copy, or removes its place when there is none. */
export function applyResellerLogo(document: PrintDocument, artwork: string | null): PrintDocument {
  if (document.kind !== 'receipt') return document;
  const rows = rowsOf(document);
  if (!artwork) return { ...document, rows: rows.filter((row) => !isBrandRow(row)) };
  const placed = [...rows, ...rowsIf(!rows.some(isBrandRow), { icon: 'brand', center: true })];
  return { ...document, rows: placed.map((row) => (isBrandRow(row) ? { ...row, imageUrl: artwork } : row)) };
}

/** Printing never waits for the network: only images held in the document itself are drawn. */
export function withoutRemoteImages(document: PrintDocument): PrintDocument {
  const isRemote = (row: ReceiptRow) => /^https?:\/\//.test(row.imageUrl ?? '');
  if (!document.rows?.some(isRemote)) return document;
  return { ...document, rows: document.rows.filter((row) => !isRemote(row)) };
}
