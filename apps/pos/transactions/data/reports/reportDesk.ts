import { loadTestMode, subscribeTestMode } from '@/app/backend/testModeStore';
import { session } from '@/app/session/data/sessionStore';
import { hasPassed } from '@/lib/hasPassed';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore } from '@/lib/store';
import { randomUuid } from '@/platform/ids';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import type { SavedReport } from '../../model/reports/savedReport';
import { generateReport, generateXReport, type ReportKind, type ReportRequest } from './reportRequests';

/** A repeat is answered with the figures of the first try, which are no longer the day's. */
const RETRY_MS = 5 * 60_000;

interface ReportDeskState {
  busyKind: ReportKind | null;
  report: SavedReport | null;
}

/** Makes X and Z reports on demand, one at a time, and holds the last one for viewing. */
export function createReportDesk(restaurantId: string) {
  const store = createStore<ReportDeskState>({ busyKind: null, report: null });
  /** Kept until it is answered, so that asking again after a lost answer saves no second report. */
  let unanswered: ReportRequest | null = null;
  let firstAskedAt = 0;
  let isAttended = false;

  const clearReport = () => patchStore(store, { report: null });

  async function generate(kind: ReportKind) {
    if (store.get().busyKind) return;
    patchStore(store, { busyKind: kind });
    try {
      const test = await loadTestMode(restaurantId);
      if (unanswered?.kind !== kind || unanswered.test !== test || hasPassed(firstAskedAt, RETRY_MS)) {
        firstAskedAt = Date.now();
        unanswered = { restaurantId, test, kind, requestId: randomUuid() };
      }
      const report = await (kind === 'x' ? generateXReport : generateReport)(unanswered);
      unanswered = null;
      if (!isAttended) return;
      if ((await loadTestMode(restaurantId)) === test) patchStore(store, { report });
      const title = `${kind.toUpperCase()}-report saved`;
      const message = 'Your report is ready to view.';
      if (kind === 'z' && session.get().registerStatus === 'open') {
        // Managers take a Z report for the end of the day, and the next morning's sales would join it.
        const rest = 'The day is still open. To end it and count the drawer, choose “Close register”.';
        showNotices([{ kind: 'success', size: 'large', title, message: `${message} ${rest}` }]);
      } else {
        showNotices([{ kind: 'success', title, message }]);
      }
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
      if (savedId !== restaurantId) return;
      unanswered = null;
      clearReport();
    });
    return () => {
      isAttended = false;
      stopFollowingMode();
    };
  }

  return { store, generate, clearReport, attend };
}
