import Database from 'better-sqlite3';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import { needsAttention } from '@/printing/model/jobs/jobReview';
import type { Till } from './till';

export type PrintWatch = ReturnType<typeof watchPrintJobs>;

type Job = { id: number; kind: string; state: string; attempts: number; error: string; document: string };

/** Staff's look at Print jobs in Settings, which they take after every guest. */
export function watchPrintJobs(till: Till) {
  const { restaurantId } = till.restaurant;
  const shownAsDoubtful = new Set<number>();
  const cutOffBySaboteur = new Set<number>();

  /** Behind the app's back, and also while it is off. */
  function storedJobs(condition: string, ...values: string[]) {
    const database = new Database(till.device.databasePath('korvel-printing.db'));
    const jobs = database
      .prepare<string[], Job>(`SELECT * FROM print_jobs WHERE ${condition}`)
      .all(...values);
    database.close();
    return jobs;
  }

  till.onPowerCut(() => {
    for (const { id } of storedJobs("state = 'sending'")) cutOffBySaboteur.add(id);
  });

  const jobsOf = (name: string, kind: DocumentKind) =>
    storedJobs('kind = ? AND instr(document, ?)', kind, name);

  return {
    /** Answers whether any job in the list has yet to be sent. */
    look: () =>
      till.use(async ({ desk, listJobs }) => {
        // A restart may have brought up another till's order, which must not be kept from it.
        desk().end();
        const jobs = await listJobs(restaurantId);
        for (const job of jobs.filter(needsAttention))
          if (job.state === 'unknown') shownAsDoubtful.add(job.id);
        return jobs.some(({ state }) => state === 'queued' || state === 'blocked' || state === 'sending');
      }),

    /** A fault was sprung on this very print, and the list has told staff to check its paper. */
    isExcused: (name: string, kind: DocumentKind, { brokeOff }: { brokeOff: boolean }) =>
      jobsOf(name, kind).some(({ id }) => shownAsDoubtful.has(id) && (brokeOff || cutOffBySaboteur.has(id))),

    /** For a failure's report. */
    historyOf: (name: string, kind: DocumentKind) =>
      JSON.stringify(jobsOf(name, kind), ['id', 'state', 'attempts', 'error']),

    countDoubtful: () => shownAsDoubtful.size,
  };
}
