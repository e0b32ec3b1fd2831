// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { useLayoutEffect } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { ChargeSummary } from './ChargeSummary';
import type { Bill } from './chargeScreenProps';

// Guards the deferred drawing in ChargeSummary: the first commit must hold only part of the 60
// dishes, and a later one all of them.
it('lists a long bill to its end, though the screen opens before that', () => {
  const items = Array.from({ length: 60 }, (_, index) => ({ title: `Dish ${index + 1}`, details: [] }));
  const insets = { top: 0, right: 0, bottom: 0, left: 0 };
  const bill = { tab: { tabNumber: 7, currency: 'GBP' }, orderSnapshot: { items } } as unknown as Bill;
  const linesShown = () => screen.queryAllByText(/^Dish/).length;
  const shown: number[] = [];
  function Opening() {
    // A layout effect runs right after the first commit, before the deferred lines are drawn.
    // `void` drops the number that push returns, which React would otherwise take for a cleanup.
    useLayoutEffect(() => void shown.push(linesShown()), []);
    return (
      <SafeAreaInsetsContext value={insets}>
        <ChargeSummary title="Takeaway #7" bill={bill} />
      </SafeAreaInsetsContext>
    );
  }
  renderUi(<Opening />);
  // Compares with 60 and not with the exact first batch, so that batch can be resized freely.
  expect(shown[0]).toBeLessThan(60);
  expect(linesShown()).toBe(60);
});
