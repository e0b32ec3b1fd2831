// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { it } from 'vitest';
import { TweakModal } from '@/item-config/view/TweakModal';
import { buildConfigurableItems } from '@/menu/model/buildConfigurableItems';
import { calculateGridMetrics } from '@/menu/model/gridMetrics';
import type { ItemCardView } from '@/menu/model/itemCardView';
import { getItemViews } from '@/menu/model/menuViews';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { CardPages } from '@/menu/view/grid/CardPages';
import { rendersDuring } from '@/ui/testing/renderCounter';
import { renderUi } from '@/ui/testing/renderUi';
import { figuresOf } from './support/figures';

// The item editor shows as many columns as the window holds, and here it has no size of its own.
Object.defineProperties(document.documentElement, {
  clientWidth: { value: 1280 },
  clientHeight: { value: 800 },
});
// Imports run before the sizes above are set, so a module that read them on loading got jsdom's
// zeros. The event lets listeners read them again.
window.dispatchEvent(new Event('resize'));

const report = figuresOf('Menu');
const snapshot = snapshotOf();
const itemsById = buildConfigurableItems(snapshot);
/**
 * The one component that changed may render once; a second render, of itself or of a neighbour, is
 * over budget.
 */
const ALONE = { budget: 1, unit: 'renders' } as const;

/** The bundler may number a memoised component's name. */
const countOf = (renders: Record<string, number>, name: string) =>
  Object.entries(renders).find(([each]) => each.startsWith(name))?.[1] ?? Number.NaN;

it('redraws one changed card', async () => {
  const cards = getItemViews(snapshot, 'Starters', itemsById).map(
    (item): ItemCardView => ({ ...item, lightBorder: 'light' }),
  );
  // Each call makes new metrics and a new press handler, as a parent's own render would. Cards
  // that did not change must stay still in spite of that.
  const grid = (items: ItemCardView[]) => (
    <CardPages items={items} metrics={calculateGridMetrics(800, 700)} currency="GBP" onItemPress={() => {}} />
  );
  const { rerender } = renderUi(grid(cards));
  // `with` copies the array and replaces the third card, so the other cards remain the very same
  // objects and can be recognised as unchanged.
  const renders = await rendersDuring(() =>
    rerender(grid(cards.with(2, { ...cards[2]!, status: 'out_of_stock' }))),
  );
  report('Cards redrawn when one changes', countOf(renders, 'ItemCard'), ALONE);
});

// The two items show their options in different row components. Names are matched from their
// start, so "ModifierOptionRow" does not pick up "QuickModifierOptionRow" as well.
it.each([
  ['Classic burger', 'onion', 'QuickModifierOptionRow'],
  ['Sirloin', 'Rare', 'ModifierOptionRow'],
])('redraws one tapped option of %s', async (title, option, row) => {
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <TweakModal
        visible
        item={itemsById.get(title)}
        itemsById={itemsById}
        currency="GBP"
        onAdd={() => {}}
        onClose={() => {}}
      />
    </SafeAreaInsetsContext>,
  );
  // The modal is already mounted, so its first renders stay out of the count and only those that
  // follow the click are in it.
  const renders = await rendersDuring(() => fireEvent.click(screen.getByText(option)));
  report(`Rows redrawn by a tap on "${option}"`, countOf(renders, row), ALONE);
});
