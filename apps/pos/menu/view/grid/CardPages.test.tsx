// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { PixelRatio } from 'react-native';
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import { calculateGridMetrics } from '../../model/gridMetrics';
import type { ItemCardView } from '../../model/itemCardView';
import { CardPages } from './CardPages';

const cardOf = (title: string): ItemCardView => ({
  id: title,
  title,
  status: 'active',
  priceMinor: 850,
  hasVariablePricing: false,
  colorHex: null,
  darkBevel: 0,
  lightBevel: 0,
  lightBorder: 'light',
});

it('takes no tap on a card that has just moved into the place of one that left the menu', () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  const press = vi.fn();
  const cards = (...titles: string[]) => (
    <TouchGate judge={tapGuard}>
      <CardPages
        items={titles.map(cardOf)}
        metrics={calculateGridMetrics(800, 600)}
        currency="GBP"
        onItemPress={({ title }) => press(title)}
      />
    </TouchGate>
  );
  const { rerender } = renderUi(cards('Burrata', 'Olives'));
  act(() => vi.advanceTimersByTime(1_000));
  rerender(cards('Olives'));
  touch('Olives, £8.50');
  expect(press).not.toHaveBeenCalled();
  act(() => vi.advanceTimersByTime(1_000));
  touch('Olives, £8.50');
  expect(press).toHaveBeenCalledWith('Olives');
});

it.each([
  [1, 18],
  [1.2, 21.6],
  [2, 23.4],
])('gives a price whole lines at %d times the usual font size', (fontScale, room) => {
  vi.spyOn(PixelRatio, 'getFontScale').mockReturnValue(fontScale);
  const metrics = calculateGridMetrics(800, 600);
  renderUi(<CardPages items={[cardOf('Olives')]} metrics={metrics} currency="GBP" onItemPress={vi.fn()} />);
  const line = screen.getByText('£8.50').parentElement!;
  expect(Number.parseFloat(getComputedStyle(line).height)).toBeCloseTo(room);
});
