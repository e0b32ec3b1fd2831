import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { reuseJsonSnapshot } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { isTableEnded } from '@/lib/posErrorMessages';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { showFailure } from '@/ui/notices/showNotices';
import type { TableBill } from '../../model/tableBill';
import type { SessionTickets } from '../sessionTickets';
import { assertTicketsSaved } from './assertTicketsSaved';
import { type BillChange, changeTableBill, loadTableBill } from './tableBillApi';

interface SummaryState {
  bill: TableBill | null;
  saving: boolean;
  /** The session is over, for good. */
  ended: boolean;
}

/** A table's bill, and the changes that staff make to it as a whole. */
export function createTableSummary({ session, reload: reloadTickets }: SessionTickets, staffId: string) {
  const state = createStore<SummaryState>({ bill: null, saving: false, ended: false });
  const store: ReadableStore<SummaryState> = state;
  const reading = createLatestRequest();
  const end = () => patchStore(state, { bill: null, ended: true });

  async function load() {
    // A read that overlapped a save could bring back the bill from before it. Every save ends with one.
    if (state.get().ended || state.get().saving) return;
    const run = reading.begin();
    try {
      const bill = await readWithDeadline((signal) => loadTableBill(session, signal), run);
      if (!run.aborted) patchStore(state, { bill: reuseJsonSnapshot(state.get().bill, bill) });
    } catch (error) {
      if (run.aborted) return;
      if (isTableEnded(error)) end();
      else showFailure('Table summary unavailable', error, 'Please reopen this table.');
    }
  }

  /** A note only gives way to another note, whatever another till is ringing up for the table meanwhile. */
  async function revisionFor({ action }: BillChange, seen: TableBill, signal: AbortSignal) {
    if (action !== 'note') {
      await assertTicketsSaved(session, signal);
      return seen.revision;
    }
    const current = await loadTableBill(session, signal);
    return current.note === seen.note ? current.revision : seen.revision;
  }

  /** Refused if the bill is no longer the one that staff have `seen`. */
  async function save(change: BillChange, seen: TableBill) {
    const { bill, saving } = state.get();
    if (!bill || saving) return;
    reading.cancel();
    patchStore(state, { saving: true });
    try {
      const revision = await readWithDeadline((signal) => revisionFor(change, seen, signal));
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
