// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { PixelRatio } from 'react-native';
import { expect, it, vi } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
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
