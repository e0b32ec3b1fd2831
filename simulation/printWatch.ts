import { needsAttention } from '@/printing/model/jobs/jobReview';
import type { Till } from './till';

/** Staff's look at Print jobs in Settings. It lists the newest only, so they look after every guest. */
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

  /** The text of each ticket that the list has shown as "Check paper". */
  return { look, doubtfulTickets: () => [...doubtful.values()] };
}
