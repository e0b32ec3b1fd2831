import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { fulfillmentWords } from '@/printing/model/documents/fulfillmentWords';
import { printedNamesOf } from '@/printing/model/documents/orderPrintSnapshot';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { getPosTab } from './posTabDrafts';

/** Short, because the kitchen's paper waits for this read. */
const DEADLINE_MS = 3_000;

/** A party can move while its frozen order waits for a link, a timer or a printer. Without an answer the old name has to do. */
export function atCurrentTable(frozen: OrderPrintSnapshot, life?: AbortSignal): Promise<OrderPrintSnapshot> {
  return readWithDeadline((signal) => getPosTab(frozen.tabId, signal), life, DEADLINE_MS).then(
    (tab) => ({ ...frozen, ...printedNamesOf(tab) }),
    () => frozen,
  );
}

/** The same for an order that was placed. While its title begins with the frozen table's name, there is nothing to ask. */
export async function atTableInTitle(frozen: OrderPrintSnapshot, title: string, life?: AbortSignal) {
  const mayHaveMoved =
    frozen.fulfillment === fulfillmentWords.dine_in &&
    frozen.tabLabel !== `Tab ${frozen.tabNumber}` &&
    !title.startsWith(`${frozen.tabLabel} `);
  return mayHaveMoved ? atCurrentTable(frozen, life) : frozen;
}
