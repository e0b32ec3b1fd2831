// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { clearNotices, noticeStore } from '@/ui/notices/showNotices';
import { DISCONNECTED } from '../data/orders/onlinePrintPass';
import { useOnlinePrintingNotices } from './useOnlineReceiptPrinting';

it('raises a problem again once it has been away for a while, and not at each retry', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { rerender } = renderHook((problem: string) => useOnlinePrintingNotices('here', problem), {
    initialProps: '',
  });
  function noticesAfter(awayMs: number) {
    rerender('');
    vi.advanceTimersByTime(awayMs);
    for (const notice of noticeStore.get()) notice.onDismiss?.();
    rerender('Unplugged.');
    return noticeStore.get().map(({ message }) => message);
  }
  expect(noticesAfter(0)).toEqual(['Unplugged.']);
  vi.advanceTimersByTime(60 * 60_000);
  expect(noticesAfter(30_000)).toEqual([]);
  expect(noticesAfter(20 * 60_000)).toEqual(['Unplugged.']);
});

it('says that it is disconnected for as long as it is, beside the news of an order that did not print', () => {
  clearNotices();
  const { rerender } = renderHook((problem: string) => useOnlinePrintingNotices('here', problem), {
    initialProps: '',
  });
  const noticesAt = (problem: string) => {
    rerender(problem);
    return noticeStore.get().map(({ message }) => message);
  };
  expect(noticesAt('No paper.')).toEqual(['No paper.']);
  for (const _ of ['once', 'again']) {
    expect(noticesAt(DISCONNECTED)).toEqual(['No paper.', DISCONNECTED]);
    expect(noticesAt('')).toEqual(['No paper.']);
  }
});
