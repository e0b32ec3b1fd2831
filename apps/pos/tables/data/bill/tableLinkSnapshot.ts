import { loadMenuSnapshot } from '@/menu/data/menuSnapshotStore';
import { draftPrintSnapshot } from '@/printing/data/draftPrintSnapshot';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { BillEntry } from '../../model/tableBill';
import { loadPrintableOrders } from './printableOrders';
import { loadTableBill } from './tableBillApi';
import type { TableCheckoutBill } from './tableCheckout';

async function draftSnapshot(bill: TableCheckoutBill, { draft }: BillEntry) {
  const { restaurant, tab, isTest } = bill;
  const menu = await loadMenuSnapshot(restaurant.id);
  if (!menu) throw new Error('The menu is unavailable. Refresh the menu before sending a payment link.');
  return draftPrintSnapshot(bill, menu, {
    tab,
    items: draft.items,
    note: draft.note,
    isTest,
    subtotal: tab.subtotalAmount - tab.discountAmount,
    deliveryFee: 0,
  });
}

async function firedSnapshot(bill: TableCheckoutBill, orderId: string) {
  const [order] = await loadPrintableOrders(bill, [orderId]);
  if (!order) throw new Error('The ticket could not be loaded for printing.');
  return { ...order.snapshot(), tabId: bill.tab.id, tabLabel: bill.tableName, isTest: bill.isTest };
}

/** Freezes a table's only unpaid ticket for a payment link, which belongs to one tab. */
export async function tableLinkSnapshot(bill: TableCheckoutBill): Promise<OrderPrintSnapshot> {
  const [entry, ...others] = bill.entries;
  if (!entry || others.length > 0) {
    throw new Error(
      'QR Pay and Link Pay cannot yet combine multiple unpaid tickets. Use cash or card for the whole table, or open an individual ticket to send its payment link.',
    );
  }
  if ((await loadTableBill(bill)).revision !== bill.revision)
    throw new Error('The table bill has changed. Close payment and reopen Pay to review it.');

  const snapshot = await (entry.orderId ? firedSnapshot(bill, entry.orderId) : draftSnapshot(bill, entry));
  return { ...snapshot, note: [snapshot.note, bill.note].filter(Boolean).join('\n') };
}
