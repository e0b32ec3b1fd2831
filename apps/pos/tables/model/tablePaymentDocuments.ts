import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { type DocumentKind, type PrintDocument, rowsOf } from '@/printing/model/documents/printDocument';
import { rowsIf } from '@/printing/model/receipt/receiptRow';
import { noteRows, tableLines } from './sessionTicketDocument';

/** The documents of a table's orders as one printout, of which each payment has exactly one of each kind. */
export function combinedDocument(
  kind: DocumentKind,
  documents: readonly PrintDocument[],
  table: { restaurantId: string; tableName: string; note: string },
  payment: CheckoutPayment,
): PrintDocument {
  const paid = formatMinorCurrency(payment.totalAmountMinor, payment.currency);
  const rows = [
    ...documents.flatMap((document) => [...rowsOf(document), { rule: true, gap: 16, afterFooter: true }]),
    ...noteRows(table.note),
    ...rowsIf(kind === 'receipt', {
      text: `${table.tableName} · Total paid`,
      right: paid,
      bold: true,
      gap: 12,
    }),
  ];
  return {
    restaurantId: table.restaurantId,
    kind,
    reference: table.tableName,
    dedupKey: `table-payment:${payment.transactionId}:${kind}`,
    rows,
    lines: tableLines(rows),
  };
}
