import { loadTestMode, subscribeTestMode } from '@/backend/testModeStore';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore } from '@/lib/store';
import { randomUuid } from '@/platform/ids';
import type { SavedReport } from '@/printing/model/reports/savedReport';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { generateReport, generateXReport, type ReportKind, type ReportRequest } from './reportRequests';

interface ReportDeskState {
  busyKind: ReportKind | null;
  report: SavedReport | null;
}

/** Makes X and Z reports on demand, one at a time, and holds the last one for viewing. */
export function createReportDesk(restaurantId: string) {
  const store = createStore<ReportDeskState>({ busyKind: null, report: null });
  /** Kept until it is answered, so that asking again after a lost answer saves no second report. */
  let unanswered: ReportRequest | null = null;
  let isAttended = false;

  /** Later on, the answer to an earlier request would show figures that are long out of date. */
  function clearReport() {
    unanswered = null;
    patchStore(store, { report: null });
  }

  async function generate(kind: ReportKind) {
    if (store.get().busyKind) return;
    patchStore(store, { busyKind: kind });
    try {
      const test = await loadTestMode(restaurantId);
      if (unanswered?.kind !== kind || unanswered.test !== test) {
        unanswered = { restaurantId, test, kind, requestId: randomUuid() };
      }
      const report = await (kind === 'x' ? generateXReport : generateReport)(unanswered);
      unanswered = null;
      if (!isAttended) return;
      if ((await loadTestMode(restaurantId)) === test) patchStore(store, { report });
      const title = `${kind.toUpperCase()}-report saved`;
      showNotices([{ kind: 'success', title, message: 'Your report is ready to view.' }]);
    } catch (error) {
      if (isAttended) showFailure('Report could not be generated', error);
    } finally {
      patchStore(store, { busyKind: null });
    }
  }

  /** Once the returned function is called, an answer still on its way tells nobody. */
  function attend(): Unsubscribe {
    isAttended = true;
    const stopFollowingMode = subscribeTestMode((savedId) => {
      if (savedId === restaurantId) clearReport();
    });
    return () => {
      isAttended = false;
      stopFollowingMode();
    };
  }

  return { store, generate, clearReport, attend };
}
