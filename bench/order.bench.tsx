// @vitest-environment jsdom
import { act } from '@testing-library/react';
import { it } from 'vitest';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { plainLine } from '@/menu/testing/menuFixtures';
import { EMPTY_ORDER } from '@/order/model/heldOrder';
import { priceOrder, quoteOrder } from '@/order/model/orderPricing';
import { shownOrderOf } from '@/order/model/shownOrder';
import { OrderLines } from '@/order/view/panel/OrderLines';
import { OrderPanel } from '@/order/view/panel/OrderPanel';
import { AT_REST, type PanelActions } from '@/order/view/panel/panelProps';
import { mergeLine } from '@/tabs/model/orderLines';
import { type TabRow, tabFromRow } from '@/tabs/model/tab';
import { rendersDuring } from '@/ui/testing/renderCounter';
import { renderUi } from '@/ui/testing/renderUi';
import { figuresOf } from './support/figures';

const report = figuresOf('Order taking');
/**
 * One shared function keeps `onPress` identical from render to render. A new one each time would
 * itself be a reason for memoised rows to redraw.
 */
const ignore = () => {};

it('redraws of a tap', async () => {
  const lines = createStore(
    Array.from({ length: 100 }, (_, index) => plainLine(`line-${index}`, `item-${index}`, 500)),
  );
  // The lines are read from the store inside a component, so the tap reaches the rows through the
  // subscription and not through a rerender from the test.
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
  // The tapped item has the name and price of the line at index 7. `act` flushes the update, so
  // the renders it causes fall within the count.
  const renders = await rendersDuring(() =>
    act(() => lines.set(mergeLine(lines.get(), plainLine('new', 'item-7', 500)))),
  );
  // One row has to redraw for the tap itself and is taken off: a single render gives 0, and three
  // would give 2.
  report('Other lines redrawn by a tap', renders.TabItemRow! - 1, { budget: 0, unit: 'renders' });
});

it('redraws as the menu of a line opens', async () => {
  const held = {
    ...EMPTY_ORDER,
    lines: [plainLine('line-1', 'item-1', 500), plainLine('line-2', 'item-2', 500)],
  };
  // Neither a menu nor campaigns are needed here, because the benchmark looks at redraws and not
  // at prices.
  const priced = priceOrder(held, quoteOrder(held, { menu: null, campaigns: [], now: new Date() }), null);
  const order = shownOrderOf(tabFromRow({ id: 'tab', status: 'open', currency: 'GBP' } as TabRow), priced);
  // An empty object is enough as long as nothing is pressed. It is shared by both renders, as the
  // order is, so the selected line is the one prop that differs.
  const actions = {} as PanelActions;
  const panel = (selectedTabItemId: string | null) => (
    <OrderPanel order={order} status={AT_REST} actions={actions} selectedTabItemId={selectedTabItemId} />
  );
  const { rerender } = renderUi(panel(null));
  const renders = await rendersDuring(() => rerender(panel('line-1')));
  // Parts that did not render are missing from the record and count as 0. The budget of 1 leaves
  // room for the selected row alone: a header redrawn along with it would make 2.
  const { OrderHeader = 0, OrderSummary = 0, OrderFooter = 0, TabItemRow = 0 } = renders;
  report(
    'Parts of the panel redrawn as the menu of a line opens',
    OrderHeader + OrderSummary + OrderFooter + TabItemRow,
    {
      budget: 1,
      unit: 'renders',
    },
  );
});
