import { readWithDeadline } from '@/backend/readWithDeadline';
import { reuseJsonSnapshot } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { isTableEnded } from '@/lib/posErrorMessages';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { showFailure } from '@/ui/notices/showNotices';
import { isPayable, type SessionTicket, ticketsTotal } from '../../model/sessionTicket';
import { billAmounts, type TableBill } from '../../model/tableBill';
import type { SessionTickets } from '../sessionTickets';
import { assertTicketsSaved } from './assertTicketsSaved';
import { type BillChange, changeTableBill, loadTableBill } from './tableBillApi';

interface SummaryState {
  bill: TableBill | null;
  /** The tickets that were listed when the bill was read. Newer ones tell the total until theirs is here. */
  billed: SessionTicket[] | null;
  saving: boolean;
  /** The session is over, for good. */
  ended: boolean;
}

/** A table's bill, and the changes that staff make to it as a whole. */
export function createTableSummary(list: SessionTickets, staffId: string) {
  const { session, reload: reloadTickets } = list;
  const state = createStore<SummaryState>({ bill: null, billed: null, saving: false, ended: false });
  const store: ReadableStore<SummaryState> = state;
  const reading = createLatestRequest();
  const end = () => patchStore(state, { bill: null, ended: true });

  async function load() {
    // A read that overlapped a save could bring back the bill from before it. Every save ends with one.
    if (state.get().ended || state.get().saving) return;
    const run = reading.begin();
    const billed = list.store.get().tickets;
    try {
      const bill = await readWithDeadline((signal) => loadTableBill(session, signal), run);
      if (!run.aborted) patchStore(state, { bill: reuseJsonSnapshot(state.get().bill, bill), billed });
    } catch (error) {
      if (run.aborted) return;
      if (isTableEnded(error)) end();
      else showFailure('Table summary unavailable', error, 'Please reopen this table.');
    }
  }

  /** Of newly listed tickets staff see the total before their bill has been read. It is read here, and has to match. */
  async function seenRevision(bill: TableBill, listed: SessionTicket[]): Promise<number> {
    const current = await readWithDeadline((signal) => loadTableBill(session, signal));
    const isSeen =
      current.note === bill.note &&
      billAmounts(current.entries).totalAmount === ticketsTotal(listed.filter(isPayable));
    return isSeen ? current.revision : bill.revision;
  }

  /** Refused if the bill is no longer the one that staff see. */
  async function save(change: BillChange) {
    const { bill, billed, saving } = state.get();
    const { tickets } = list.store.get();
    if (!bill || saving) return;
    reading.cancel();
    patchStore(state, { saving: true });
    try {
      if (change.action !== 'note') await readWithDeadline((signal) => assertTicketsSaved(session, signal));
      const revision = tickets && tickets !== billed ? await seenRevision(bill, tickets) : bill.revision;
      patchStore(state, { bill: await changeTableBill(session, staffId, revision, change) });
      await reloadTickets();
    } catch (error) {
      if (isTableEnded(error)) return end();
      showFailure('Could not update table', error);
      await reloadTickets();
    } finally {
      patchStore(state, { saving: false });
      void load();
    }
  }

  return { store, load, save, cancelLoad: reading.cancel };
}
