import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { clearNotices, noticeStore, showLastingNotice, showNotices } from './showNotices';

beforeEach(clearNotices);

const titles = () => noticeStore.get().map(({ title }) => title);

it('replaces the list, and removes only short notices by itself', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const onDismiss = vi.fn();
  showNotices([{ kind: 'info', title: 'First' }]);
  vi.advanceTimersByTime(1_000);
  showNotices([
    { kind: 'info', title: 'Short', actions: [] },
    { kind: 'error', title: 'Large', size: 'large', onDismiss },
  ]);
  showNotices([{ kind: 'error', title: 'Settings refresh', message: 'Request timed out', background: true }]);

  vi.advanceTimersByTime(3_500);
  expect(titles()).toEqual(['Short', 'Large']);
  vi.advanceTimersByTime(1_000);
  expect(titles()).toEqual(['Large']);
  noticeStore.get()[0]!.onDismiss!();
  expect([titles(), onDismiss.mock.calls.length]).toEqual([[], 1]);
});

it('keeps a lasting notice beside later ones until it is dismissed', () => {
  showNotices([{ kind: 'success', title: 'Paid', lasting: true }]);
  showNotices([{ kind: 'info', title: 'Next', size: 'large' }]);
  expect(titles()).toEqual(['Paid', 'Next']);
  noticeStore.get()[0]!.onDismiss!();
  expect(titles()).toEqual(['Next']);
});

it('keeps the news of each order, and of a trouble that goes on only the latest', () => {
  const tell = (message: string, order?: string) =>
    showLastingNotice({ kind: 'error', title: 'Not printed', message, order });
  for (const order of ['1', '2']) for (const problem of ['Offline', 'No paper']) tell(problem + order, order);
  for (const problem of ['Offline', 'No paper']) tell(problem);
  const messages = noticeStore.get().map(({ message }) => message);
  expect(messages).toEqual(['No paper1', 'No paper2', 'No paper']);
});

it('lets no news of background work hide the answer to what staff have done', () => {
  showNotices([{ kind: 'error', size: 'large', title: 'Arrangement not saved' }]);
  for (const title of ['Campaigns unavailable', 'Kitchen unavailable']) {
    showNotices([{ kind: 'error', title, background: true }]);
    expect(titles()).toEqual(['Arrangement not saved', title]);
  }
  showNotices([{ kind: 'success', title: 'Arrangement saved' }]);
  expect(titles()).toEqual(['Arrangement saved']);
});
