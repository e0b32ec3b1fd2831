// @vitest-environment jsdom
import { View } from 'react-native';
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { Touchable } from '@/ui/buttons/Touchable';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import { TransactionTable } from './TransactionTable';

// A tap must not open a row that an update has just put in its place. The rows call open without
// any check of their own, so TouchGate with tapGuard has to stop the touch.
it('opens no payment that a newer one has just moved under the finger', () => {
  const open = vi.fn();
  const table = (...ids: string[]) => (
    <TouchGate judge={tapGuard}>
      <TransactionTable
        rows={ids.map((id) => ({ id }))}
        renderItem={({ item: { id } }) => <Touchable aria-label={id} onPress={() => open(id)} />}
        header={<View />}
        empty={<View />}
        loading={false}
        tableWidth={800}
        viewportWidth={800}
        onViewportWidth={() => {}}
        fitViewport
      />
    </TouchGate>
  );
  // Beer takes the first place from Wine, and the touch follows at once.
  const { rerender } = renderUi(table('Wine'));
  rerender(table('Beer', 'Wine'));
  touch('Beer');
  expect(open).not.toHaveBeenCalled();
});
