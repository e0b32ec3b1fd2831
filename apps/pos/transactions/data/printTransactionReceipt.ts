import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { type LooseRecord, object, objects, text } from '@/lib/looseValues';
import {
  loadPrintedLocation,
  loadReceiptVariations,
  loadVariationGroups,
  storedOrders,
} from '@/printing/data/orders/storedOrders';
import { storefrontLogoUrl } from '@/printing/data/orders/storefrontLogo';
import { printTransactionCopy } from '@/printing/data/printDocuments';
import { replaceWaitingTicket } from '@/printing/data/ticketPrintOutbox';
import { onlineOrderDocument } from '@/printing/model/documents/onlineOrderDocument';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import type { Restaurant } from '@/session/model/account';
import type { PosTransaction } from '../model/transaction';

const DEADLINE_MS = 15_000;

const select = (table: string, columns: string) => getSupabaseClient().from(table).select(columns);

const failWith = (message: string) => () => Promise.reject(new Error(message));

async function closingStaffName(order: LooseRecord, signal: AbortSignal): Promise<string> {
  if (!order.pos_tab_id) return '';
  const tab = select('pos_tabs', 'closed_by_staff_id')
    .eq('restaurant_id', order.restaurant_id)
    .eq('id', order.pos_tab_id);
  const staffId = object(await answerOf(tab.maybeSingle(), signal)).closed_by_staff_id;
  if (!staffId) return '';
  const staff = select('staff', 'first_name,last_name').eq('id', staffId);
  const { first_name, last_name } = object(await answerOf(staff.maybeSingle(), signal));
  return [first_name, last_name].map(text).filter(Boolean).join(' ');
}

function readOrder(restaurantId: string, row: PosTransaction, signal: AbortSignal) {
  const order = storedOrders(restaurantId).eq('id', row.order.id);
  return Promise.all([
    answerOf(order.single(), signal).then(object),
    loadPrintedLocation(restaurantId, signal),
    // A copy is worth printing without its logo.
    storefrontLogoUrl(restaurantId, signal).catch(() => null),
  ]).catch(failWith('The original order could not be loaded for printing.'));
}

async function documentOf(
  restaurant: Restaurant,
  row: PosTransaction,
  kind: DocumentKind,
  signal: AbortSignal,
) {
  const [order, location, logoUrl] = await readOrder(restaurant.id, row, signal);
  if (!objects(order.payment_transactions).some(({ id }) => id === row.id)) {
    throw new Error('This transaction does not belong to the order.');
  }
  const variations = await loadReceiptVariations([order], signal).catch(
    failWith('Receipt options could not be loaded.'),
  );
  const groups = await loadVariationGroups(variations, signal).catch(
    failWith('Receipt option groups could not be loaded.'),
  );
  const staffName = await closingStaffName(order, signal).catch(() => '');
  return onlineOrderDocument(
    order,
    { restaurant: location, variations, groups },
    {
      kind,
      transactionId: row.id,
      staffName,
      merchantAddress: restaurant.address,
      logoUrl: logoUrl ?? undefined,
    },
  );
}

/** Reprints a payment's customer copy or kitchen ticket, from its order as the backend now holds it. */
export async function printTransactionReceipt(
  restaurant: Restaurant,
  row: PosTransaction,
  kind: DocumentKind,
) {
  // The deadline only cancels reads, so that a slow logo or name is dropped and the copy still prints.
  const reads = new AbortController();
  const deadline = setTimeout(() => reads.abort(), DEADLINE_MS);
  const document = await documentOf(restaurant, row, kind, reads.signal).finally(() =>
    clearTimeout(deadline),
  );
  const result = await printTransactionCopy(document);
  if (kind === 'kitchen') await replaceWaitingTicket(result, row.order.id);
  return result;
}
