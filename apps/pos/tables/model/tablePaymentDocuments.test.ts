import { expect, test } from 'vitest';
import { orderDocument } from '@/printing/model/documents/orderDocuments';
import { rowsOf } from '@/printing/model/documents/printDocument';
import { defaultReceiptDesign } from '@/printing/model/receipt/receiptDesign';
import { receiptHtml } from '@/printing/model/receipt/receiptHtml';
import { line, sampleOrder, samplePayment } from '@/printing/testing/sampleOrder';
import { combinedDocument } from './tablePaymentDocuments';

test.each(['kitchen', 'receipt'] as const)(
  'a style without footers keeps every order on a table’s %s print',
  (kind) => {
    const orders = ['Soup', 'Pie', 'Tart'].map((dish) =>
      orderDocument(kind, sampleOrder({ items: [line(dish, 500)] }), samplePayment),
    );
    const table = { restaurantId: 'here', tableName: 'Table 4', note: 'Birthday' };
    const rows = rowsOf(combinedDocument(kind, orders, table, samplePayment));

    const page = receiptHtml(rows, { design: { ...defaultReceiptDesign, hideFooter: true } });
    expect(page.slice(page.indexOf('<main'))).toMatch(/1 Soup.*1 Pie.*1 Tart.*Birthday/s);
    expect(page).not.toContain('Order placed');
  },
);
