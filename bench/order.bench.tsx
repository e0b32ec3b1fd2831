// @vitest-environment jsdom
import { act } from '@testing-library/react';
import { it } from 'vitest';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { plainLine } from '@/menu/testing/menuFixtures';
import { mergeLine } from '@/order/model/orderLines';
import { OrderLines } from '@/order/view/panel/OrderLines';
import { rendersDuring } from '@/ui/testing/renderCounter';
import { renderUi } from '@/ui/testing/renderUi';
import { figuresOf } from './support/figures';

const report = figuresOf('Order taking');
const ignore = () => {};

it('redraws of a tap', async () => {
  const lines = createStore(
    Array.from({ length: 100 }, (_, index) => plainLine(`line-${index}`, `item-${index}`, 500)),
  );
  function Tab() {
    return (
      <OrderLines
        lines={useStore(lines)}
        currency="GBP"
        selectedId={null}
        disabled={false}
        onPress={ignore}
      />
    );
  }
  renderUi(<Tab />);
  const renders = await rendersDuring(() =>
    act(() => lines.set(mergeLine(lines.get(), plainLine('new', 'item-7', 500)))),
  );
  report('Other lines redrawn by a tap', renders.TabItemRow! - 1, { budget: 0, unit: 'renders' });
});
