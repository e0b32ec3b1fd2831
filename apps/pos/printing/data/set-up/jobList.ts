import { foregroundTask } from '@/backend/foregroundTask';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore } from '@/lib/store';
import { showFailure } from '@/ui/notices/showNotices';
import type { DocumentKind } from '../../model/documents/printDocument';
import type { PrintJobSummary } from '../../model/jobs/printJob';
import { listJobs } from '../jobs/jobRows';
import { getProfile, setRoleAutomatic } from '../printers/printerRoles';

const POLL_MS = 3_000;

/** The latest print jobs, and whether one kind of document prints by itself after a payment. */
export function createJobList(restaurantId: string) {
  const store = createStore({
    jobs: [] as PrintJobSummary[],
    loaded: false,
    hasPrinter: false,
    automatic: false,
  });

  async function reload(signal?: AbortSignal) {
    const jobs = await listJobs(restaurantId);
    if (!signal?.aborted) patchStore(store, { jobs: reuseJsonSnapshot(store.get().jobs, jobs) });
  }

  async function loadAll(kind: DocumentKind, signal: AbortSignal) {
    const [profile] = await Promise.all([getProfile(restaurantId, kind), reload(signal)]);
    if (signal.aborted) return;
    patchStore(store, {
      loaded: true,
      hasPrinter: profile !== null,
      automatic: profile?.autoPrint ?? kind === 'kitchen',
    });
  }

  /** Reads the kind's setting once, and the jobs for as long as it runs. */
  function watch(kind: DocumentKind): Unsubscribe {
    let lastProblem = '';
    patchStore(store, { loaded: false });
    const poll = foregroundTask(async (signal) => {
      try {
        await (store.get().loaded ? reload(signal) : loadAll(kind, signal));
      } catch (error) {
        const problem = errorMessage(error, 'Print jobs could not be loaded.');
        if (!signal.aborted && problem !== lastProblem) showFailure('Printing', problem);
        lastProblem = problem;
      }
    }, POLL_MS);
    poll.start();
    return poll.stop;
  }

  async function saveAutomatic(kind: DocumentKind, automatic: boolean) {
    if (!(await getProfile(restaurantId, kind))) throw new Error('Assign a printer first.');
    await setRoleAutomatic(restaurantId, kind, automatic);
    patchStore(store, { automatic });
  }

  return { store, reload, watch, saveAutomatic };
}
