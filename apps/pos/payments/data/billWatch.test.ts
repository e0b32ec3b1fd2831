/*
 * Tests what `watchBill` tells its listener, and when. Realtime is mocked, and
 * `mayBePaidElsewhere` answers false unless a test queues something else, so only the check
 * started by hand and the watch's own timers drive it.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { BillProblem } from '../model/billProblem';
import { watchBill } from './billWatch';

vi.mock('@/app/backend/watchRealtime');
/**
 * Vitest moves `vi.mock` above the imports, so the function that its factory uses has to be
 * hoisted too.
 */
const mayBePaidElsewhere = vi.hoisted(() => vi.fn(async () => false));
vi.mock('./otherTills', () => ({ mayBePaidElsewhere }));

it('tells of a change that a slow connection reports late, and meanwhile that the bill is unchecked', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const news: (BillProblem | boolean)[] = [];
  const tell = (each: BillProblem | boolean) => void news.push(each);
  const findProblem = () => new Promise<BillProblem>((resolve) => setTimeout(resolve, 6_000, 'changed'));
  const { check } = watchBill(
    { billId: '', rows: [], findProblem },
    { onProblem: tell, onDoubt() {}, onChecked: tell },
  );
  void check();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(news).toEqual([false]);
  await vi.advanceTimersByTimeAsync(5_000);
  // The check is overdue at 4 s, and its answer at 6 s brings `true` and then the problem. The
  // next check starts at 8 s and would be overdue only at 12 s, after the 10 s that pass here.
  expect(news).toEqual([false, true, 'changed']);
});

it('hears of a payment at once, though the answer to an earlier question was lost', async () => {
  const findProblem = vi.fn(async (): Promise<BillProblem> => 'paid');
  findProblem.mockReturnValueOnce(new Promise(() => {}));
  const onProblem = vi.fn();
  const { check, stop } = watchBill(
    { billId: '', rows: [], findProblem },
    { onProblem, onDoubt() {}, onChecked() {} },
  );
  onTestFinished(stop);
  void check();
  // The first check must have used up the answer that never comes, or the second might get it.
  await vi.waitFor(() => expect(findProblem).toHaveBeenCalled());
  void check();
  await vi.waitFor(() => expect(onProblem).toHaveBeenCalledWith('paid'));
});

it('soon hears of a payment that another till begins or calls off', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  mayBePaidElsewhere.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  const onDoubt = vi.fn();
  const findProblem = async () => null;
  const { check, stop } = watchBill(
    { billId: '', rows: [], findProblem },
    { onProblem() {}, onDoubt, onChecked() {} },
  );
  onTestFinished(stop);
  void check();
  await vi.advanceTimersByTimeAsync(5_000);
  // Checks run at 0, 2 and 4 s; the third gets the default answer.
  expect(onDoubt.mock.calls).toEqual([[false], [true], [false]]);
});
