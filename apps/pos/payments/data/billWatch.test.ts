import { expect, it, onTestFinished, vi } from 'vitest';
import type { BillProblem } from '../model/billProblem';
import { watchBill } from './billWatch';

vi.mock('@/app/backend/watchRealtime');
vi.mock('./otherTills', () => ({ mayBePaidElsewhere: async () => false }));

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
  expect(news).toEqual([false, true, 'changed']);
});
