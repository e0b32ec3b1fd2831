// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import { OrderBody } from './OrderBody';
import type { PanelProps } from './panelProps';

it('acts on no dish that an error has just pushed under the finger', () => {
  const onLinePress = vi.fn();
  const line = {
    id: '1',
    title: 'Calamari',
    quantity: 1,
    totalMinor: 850,
    variations: [],
    modifiers: [],
    tweaks: [],
  };
  const body = (error: string) => {
    const props = { order: { tabItems: [line] }, status: { error }, actions: { onLinePress } };
    return (
      <TouchGate judge={tapGuard}>
        <OrderBody {...(props as unknown as PanelProps)} currency="GBP" selectedLineId={null} />
      </TouchGate>
    );
  };
  const { rerender } = renderUi(body(''));
  rerender(body('Connection unavailable.'));
  touch('Actions for Calamari');
  expect(onLinePress).not.toHaveBeenCalled();
});
