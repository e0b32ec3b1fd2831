import { expect, it, onTestFinished, vi } from 'vitest';
import { giveUpChange } from '@/app/backend/givenUpChanges';
import { deferred } from '@/lib/deferred';
import { noticeStore, showNotices } from '@/ui/notices/showNotices';
import { subscribeTicketFireWake } from '../ticketFire';
import { runTicketFires } from './fireRun';
import { schedulerNotices } from './schedulerNotices';
import { startTicketFireScheduler } from './ticketFireScheduler';

vi.mock('./fireRun');
vi.mock('../ticketFire');
vi.mock('@/printing/data/resumePrints');
vi.mock('@/printing/data/ticketPrintOutbox');

it.each([
  ['a ticket was fired', () => vi.mocked(subscribeTicketFireWake).mock.lastCall![0]()],
  ['a change was given up', () => giveUpChange('run:1', 20_000)],
])('follows a run during which %s with another within a second', async (_, happen) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const slowRun = deferred<number>();
  const runs = vi
    .mocked(runTicketFires)
    .mockReset()
    .mockResolvedValue(15_000)
    .mockReturnValueOnce(slowRun.promise);
  vi.mocked(subscribeTicketFireWake).mockReturnValue(() => {});
  onTestFinished(startTicketFireScheduler('here'));
  await vi.advanceTimersByTimeAsync(1);

  happen();
  await vi.advanceTimersByTimeAsync(500);
  expect(runs).toHaveBeenCalledTimes(1);
  slowRun.resolve(15_000);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(runs).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(runs).toHaveBeenCalledTimes(2);
});

it('keeps the latest problem of each kind on screen, beside the news of other orders, until it has passed', () => {
  const titled = schedulerNotices('here', new AbortController().signal);
  titled('Kitchen printing').notify('No paper.', true);
  titled('Ticket firing').notify('Not fired.');
  titled('Kitchen printing').notify('Unplugged.', true);
  showNotices([{ kind: 'success', title: 'Ticket fired' }]);
  const messages = () => noticeStore.get().map(({ title, message }) => message ?? title);
  expect(messages()).toEqual(['Not fired.', 'Unplugged.', 'Ticket fired']);
  titled('Ticket firing').forget();
  expect(messages()).toEqual(['Unplugged.', 'Ticket fired']);
});
