// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { usePinPad } from './usePinPad';

test('whoever comes to the pad a minute later unlocks it, and does not close the day as somebody began to', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { result } = renderHook(usePinPad);
  act(() => result.current.choose('close_register'));
  for (const [waitMs, action] of [
    [50_000, 'close_register'],
    [10_000, 'unlock'],
  ] as const) {
    act(() => void vi.advanceTimersByTime(waitMs));
    expect(result.current.situation.chosenAction).toBe(action);
  }
});
