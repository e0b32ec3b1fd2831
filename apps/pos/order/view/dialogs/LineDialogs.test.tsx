// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { expect, it } from 'vitest';
import { createStore } from '@/lib/store';
import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { renderUi } from '@/ui/testing/renderUi';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { ItemEditorDialog } from './LineDialogs';
import { createOrderDialogs } from './orderDialogs';

const METRICS = {
  frame: { x: 0, y: 0, width: 1280, height: 800 },
  insets: { top: 0, left: 0, right: 0, bottom: 0 },
};

it('asks the price that the menu has by now, not when the editor was opened', () => {
  const menu = snapshotOf();
  const state = createStore({ menu });
  const item = configurableItemsOf(menu).get('Build your own burger')!;
  renderUi(
    <SafeAreaProvider initialMetrics={METRICS}>
      <ItemEditorDialog
        desk={{ state } as unknown as OrderDesk}
        dialogs={createOrderDialogs()}
        dialog={{ kind: 'itemEditor', item }}
        currency="GBP"
        onClose={() => {}}
      />
    </SafeAreaProvider>,
  );
  expect(screen.getByRole('button', { name: 'Next £11.00' })).toBeTruthy();
  const items = menu.items.map((row) => ({ ...row, price_cents: row.price_cents + 100 }));
  act(() => state.set({ menu: { ...menu, items } }));
  expect(screen.getByRole('button', { name: 'Next £12.00' })).toBeTruthy();
});
