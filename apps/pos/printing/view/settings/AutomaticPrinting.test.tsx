// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { OperationsContext } from '../controls/operations';
import { AutomaticPrinting } from './AutomaticPrinting';

it('a manager who wanted to stop the receipts reads that the kitchen gets no paper', () => {
  // The operations context is idle and the settings are loaded with a printer present, so only the
  // kind and the switch differ between renders.
  const shown = (kind: 'kitchen' | 'receipt', automatic: boolean) => (
    <OperationsContext value={{ busy: false, isRunning: () => false, run: async () => {} }}>
      <AutomaticPrinting
        {...{ kind, automatic }}
        onKindChange={() => {}}
        loaded
        hasPrinter
        save={async () => {}}
      />
    </OperationsContext>
  );
  // A query returns null for missing text instead of throwing, so it can check for absence. As a
  // function it searches again after each rerender.
  const warning = () => screen.queryByText(/^The kitchen gets no paper/);
  const { rerender } = renderUi(shown('kitchen', true));
  expect(warning()).toBeNull();
  rerender(shown('receipt', false));
  expect(warning()).toBeNull();
  rerender(shown('kitchen', false));
  expect(warning()).not.toBeNull();
});
