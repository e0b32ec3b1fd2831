import { needsAttention } from '@/printing/model/jobs/jobReview';
import type { Till } from './till';

export type PrintWatch = ReturnType<typeof watchPrintJobs>;

/** Staff's look at Print jobs in Settings, which they take after every guest. */
export function watchPrintJobs(till: Till) {
  const { restaurantId } = till.restaurant;
  const doubtful = new Map<number, string>();

  /** Answers whether any job in the list has yet to be sent. */
  const look = () =>
    till.use(async ({ listJobs, getJob }) => {
      const jobs = await listJobs(restaurantId);
      for (const job of jobs.filter(needsAttention)) {
        if (job.kind !== 'kitchen' || job.state !== 'unknown' || doubtful.has(job.id)) continue;
        doubtful.set(job.id, (await getJob(restaurantId, job.id)).document);
      }
      return jobs.some(({ state }) => state === 'queued' || state === 'blocked' || state === 'sending');
    });

  /** For a failure's report: what became of the jobs that mention a guest. */
  const jobsOf = (name: string) =>
    till.use(async ({ printDatabase }) =>
      (await printDatabase()).all(
        'SELECT id, kind, state, attempts, error FROM print_jobs WHERE instr(document, ?)',
        [name],
      ),
    );

  /** The text of each ticket that the list has shown as "Check paper". */
  return { look, jobsOf, doubtfulTickets: () => [...doubtful.values()] };
}
