// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { CodeStep } from './CodeStep';

test('a clock that is put right meanwhile does not lengthen the wait for another code', () => {
  // Fakes Date along with the timers, so the test moves both by hand.
  vi.useFakeTimers();
  // Runs even when an assertion fails, so the fake clock does not leak into other tests.
  onTestFinished(() => void vi.useRealTimers());
  const challenge = {
    challenge: 'c',
    deliveryChannel: 'email',
    destination: 'a@b.test',
    retryAfterSeconds: 30,
  } as const;
  // Supplies zero insets for the safe area view inside the step's frame.
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <CodeStep firstChallenge={challenge} onBack={() => {}} />
    </SafeAreaInsetsContext>,
  );
  expect(screen.getByText('Resend in 30s')).toBeTruthy();
  vi.setSystemTime(Date.now() - 3_600_000);
  // Wrapped in act so that the state set by the interval is rendered before the next query.
  act(() => void vi.advanceTimersByTime(1_000));
  expect(screen.getByText('Resend code')).toBeTruthy();
});
