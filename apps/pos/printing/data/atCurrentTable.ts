import { readWithDeadline } from '@/backend/readWithDeadline';
import { getPosTab } from '@/tabs/data/posTabDrafts';
import { printedNamesOf } from '../model/documents/orderPrintSnapshot';
import type { OrderPrintSnapshot } from '../model/documents/printDocument';

/** Short, because the kitchen's paper waits for this read. */
const DEADLINE_MS = 3_000;

/** A party can move while its frozen order waits for a link or for an answer. Without an answer the old name has to do. */
export function atCurrentTable(frozen: OrderPrintSnapshot, life?: AbortSignal): Promise<OrderPrintSnapshot> {
  return readWithDeadline((signal) => getPosTab(frozen.tabId, signal), life, DEADLINE_MS).then(
    (tab) => ({ ...frozen, ...printedNamesOf(tab) }),
    () => frozen,
  );
}
