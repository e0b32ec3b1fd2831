/*
 * Checks through the store which notices are left on screen after raising, waiting, withdrawing
 * and changing location. The store is module state shared by the tests, so it is emptied before
 * each one.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { clearNotices, leaveNoticesAt, noticeStore, showNotices, withdraw } from './showNotices';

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
  // Dropped as a passive connection notice, so it neither joins the list nor replaces Short and
  // Large.
  showNotices([{ kind: 'error', title: 'Settings refresh', message: 'Request timed out', background: true }]);

  // At 4,500 ms the timer of First fires, which must not take Short along; that one is due at
  // 5,500 ms.
  vi.advanceTimersByTime(3_500);
  expect(titles()).toEqual(['Short', 'Large']);
  vi.advanceTimersByTime(1_000);
  expect(titles()).toEqual(['Large']);
  noticeStore.get()[0]!.onDismiss!();
  expect([titles(), onDismiss.mock.calls.length]).toEqual([[], 1]);
});

it('keeps a lasting notice beside later ones, until one about the same replaces it or it is withdrawn', () => {
  showNotices([{ kind: 'error', lasting: true, title: 'Refund not confirmed', key: ['refund', 'order'] }]);
  showNotices([{ kind: 'error', lasting: true, title: 'Not printed' }]);
  showNotices([{ kind: 'info', title: 'Next', size: 'large' }]);
  expect(titles()).toEqual(['Refund not confirmed', 'Not printed', 'Next']);
  // Sharing `order` is enough to replace the refund notice; Next goes because it does not last.
  showNotices([{ kind: 'success', lasting: true, title: 'Refunded', key: ['order', 'till'] }]);
  expect(titles()).toEqual(['Not printed', 'Refunded']);
  withdraw('Not printed', 'till');
  expect(titles()).toEqual([]);
});

it('leaves a lasting notice at its location, and shows it again there', () => {
  showNotices([{ kind: 'error', lasting: true, title: 'Not printed' }]);
  showNotices([{ kind: 'info', title: 'Next' }]);
  const shownAfter = (left?: string, entered?: string) => {
    leaveNoticesAt(left, entered);
    return titles();
  };
  expect(shownAfter('bistro')).toEqual([]);
  // Nothing was left at the cafe, and the notice waiting at the bistro must not appear there.
  expect(shownAfter(undefined, 'cafe')).toEqual([]);
  expect(shownAfter('cafe', 'bistro')).toEqual(['Not printed']);
});
