// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { defaultDevice } from '@/platform/testing/testDevice';
import { usePinPad } from './usePinPad';

test('whoever wakes the tablet after two hours unlocks it, and does not close the day as somebody began to', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { result } = renderHook(usePinPad);
  act(() => result.current.choose('close_register'));
  const sleep = (ms: number) =>
    act(() => {
      defaultDevice.setAppState('background');
      vi.setSystemTime(Date.now() + ms);
      defaultDevice.setAppState('active');
    });
  sleep(10_000);
  expect(result.current.situation.chosenAction).toBe('close_register');
  sleep(2 * 60 * 60_000);
  expect(result.current.situation.chosenAction).toBe('unlock');
});

test('a key too many is no part of the PIN that is typed after the refusal', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { result } = renderHook(usePinPad);
  const type = (key: string) =>
    act(async () => {
      result.current.pressKey(key);
      await vi.advanceTimersByTimeAsync(200);
    });
  for (const key of '44321') await type(key);
  expect(result.current.digitCount).toBe(0);
  await act(() => vi.advanceTimersByTimeAsync(500));
  await type('4');
  expect(result.current.digitCount).toBe(1);
});
