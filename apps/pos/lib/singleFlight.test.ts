import { expect, it, vi } from 'vitest';
import { withRerun } from './singleFlight';

it('runs again for whoever asked while a run failed', async () => {
  const work = vi.fn(async () => {}).mockRejectedValueOnce(new Error('Offline'));
  const run = withRerun(work);
  const first = run();
  await Promise.resolve();
  await Promise.all([first, run()]);
  expect(work).toHaveBeenCalledTimes(2);

  work.mockRejectedValueOnce(new Error('Offline'));
  await expect(run()).rejects.toThrow('Offline');
});
