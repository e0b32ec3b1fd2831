import { expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { subscribeTicketFireWake } from '../ticketFire';
import { runTicketFires } from './fireRun';
import { startTicketFireScheduler } from './ticketFireScheduler';

vi.mock('./fireRun');
vi.mock('../ticketFire');
vi.mock('@/printing/data/savedPrints', () => ({ savedPrintPasses: () => ({ start() {}, stop() {} }) }));

it('follows a run during which a ticket was fired with another within a second', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const slowRun = deferred<number>();
  const runs = vi.mocked(runTicketFires).mockResolvedValue(15_000).mockReturnValueOnce(slowRun.promise);
  vi.mocked(subscribeTicketFireWake).mockReturnValue(() => {});
  onTestFinished(startTicketFireScheduler('here'));
  await vi.advanceTimersByTimeAsync(1);

  vi.mocked(subscribeTicketFireWake).mock.lastCall![0]();
  await vi.advanceTimersByTimeAsync(500);
  expect(runs).toHaveBeenCalledTimes(1);
  slowRun.resolve(15_000);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(runs).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(runs).toHaveBeenCalledTimes(2);
});
