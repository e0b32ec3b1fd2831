// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { renderUi } from '@/ui/testing/renderUi';
import { OrderLines } from './OrderLines';

it('brings a dish into view that is added once more', async () => {
  vi.spyOn(HTMLElement.prototype, 'offsetTop', 'get').mockImplementation(function (this: HTMLElement) {
    return 56 * [...(this.parentElement?.children ?? [])].indexOf(this);
  });
  const order = (quantity: number) => {
    const line = { totalMinor: 850, variations: [], modifiers: [], tweaks: [] };
    const lines = ['Bread', 'Calamari', 'Soup'].map((title) => ({
      ...line,
      id: title,
      title,
      quantity: title === 'Calamari' ? quantity : 1,
    }));
    return (
      <OrderLines
        lines={lines as unknown as TabDraftItem[]}
        selectedId={null}
        currency="GBP"
        disabled={false}
        onPress={vi.fn()}
      />
    );
  };
  const { container, rerender } = renderUi(order(1));
  rerender(order(2));
  const offsets = () => [...container.querySelectorAll('*')].map(({ scrollTop }) => scrollTop);
  await vi.waitFor(() => expect(offsets()).toContain(56));
});
