/*
 * Checks the automatic colour schemes, the colour a card finally shows and the parsing of stored
 * settings, against the real palette values. The schemes draw random numbers, so three of their
 * tests repeat sixty runs and assert what has to hold for every outcome. Gradient and rainbow also
 * remember earlier calls, which makes the order of presses part of what is tested.
 */
import { describe, expect, it } from 'vitest';
import { groupBy } from '@/lib/collections';
import { assignAutomaticItemColors } from './automaticColors';
import { parsePaletteSettings, resolveItemColor } from './paletteSettings';
import type { SpectrumSelection } from './spectrum';

const ids = (count: number, prefix = 'item') => Array.from({ length: count }, (_, n) => `${prefix} ${n}`);

describe('automatic colours', () => {
  it('always change a lone pastel card, and differ while the palette lasts', () => {
    for (let run = 0; run < 60; run++) {
      // The current colour is given in lower case and the result compared in upper case, so the
      // scheme has to ignore case to avoid it.
      const { colors } = assignAutomaticItemColors(['a'], 'pastel', 'dark', new Map([['a', '#d8cdf0']]));
      expect(colors.get('a')).not.toBe('#D8CDF0');
    }
    // The easy palette has 21 colours, so 21 is the largest count that can be all different.
    expect(new Set(assignAutomaticItemColors(ids(21), 'easy').colors.values()).size).toBe(21);
  });

  it('move a gradient on to the next group at each press', () => {
    const press = () =>
      Object.values(assignAutomaticItemColors(ids(3), 'gradient').selections).map(
        ({ group, shade }) => `${group} ${shade}`,
      );
    // The first press has to start at Reds, so no earlier gradient press may have moved the scheme
    // on.
    expect([press(), press()]).toEqual([
      ['Reds 0', 'Reds 4', 'Reds 8'],
      ['Yellows 0', 'Yellows 1', 'Yellows 3'],
    ]);
  });

  it('give most of a rainbow one colour that is none of the last six', () => {
    const mains: (string | null | undefined)[] = [];
    for (let run = 0; run < 60; run++) {
      const { colors } = assignAutomaticItemColors(ids(12), 'rainbow');
      const [main = [], ...accents] = [...groupBy(colors.values(), (color) => color).values()].sort(
        (a, b) => b.length - a.length,
      );
      // With twelve cards and five accents the main colour is capped at 12 - 5 = 7, the lowest
      // count possible.
      expect(main.length >= 7 && accents.length >= 1 && accents.length <= 5).toBe(true);
      expect(mains.slice(-6)).not.toContain(main[0]);
      mains.push(main[0]);
    }
  });

  it('leave every bauhaus page a base card, and from three cards on one contrast card', () => {
    const pages = [1, 2, 3, 12].map((size) => ids(size, `page ${size}`));
    for (let run = 0; run < 60; run++) {
      const { colors } = assignAutomaticItemColors(pages.flat(), 'bauhaus', 'light', new Map(), pages);
      const count = (color: string | null) =>
        pages.map((page) => page.filter((id) => colors.get(id) === color).length);
      // Light Grays 7, the contrast card, which pages of one and two cards go without.
      expect(count('#060D18')).toEqual([0, 0, 1, 1]);
      // Null is the light base. Of twelve cards 7 or 8 are accents and one is contrast, which
      // leaves 4 or 3.
      expect(count(null).join()).toMatch(/^1,1,1,[34]$/);
    }
  });
});

it.each<[string | null, SpectrumSelection, boolean, 'light' | 'dark', string | null]>([
  ['#870005', { mode: 'dark', group: 'Reds', shade: 1 }, true, 'light', '#FF2931'],
  ['#870005', { mode: 'dark', group: 'Reds', shade: 1 }, false, 'light', '#870005'],
  ['#d81b22', { mode: 'dark', group: 'Reds', shade: 1 }, true, 'light', '#d81b22'],
  ['#F3EFE6', { mode: 'light', group: 'Grays', shade: 5 }, false, 'dark', null],
  [null, { mode: 'light', group: 'Grays', shade: 5 }, true, 'dark', '#25272C'],
])('shows %s from %j, following the theme: %s, in %s as %s', (stored, selection, follow, mode, shown) => {
  expect(resolveItemColor(stored, selection, follow, mode)).toBe(shown);
});

it('drops stored selections that name no swatch', () => {
  // Reds has twelve shades, so 11 is the last valid index and 12 is just past the end.
  const good = { mode: 'dark', group: 'Reds', shade: 11 };
  const selections = {
    good,
    high: { ...good, shade: 12 },
    text: { ...good, shade: '1' },
    pink: { ...good, group: 'Pinks' },
    none: null,
  };
  // Neither setting is coerced: 1 is not true, and 'DARK' is not 'dark'.
  expect(parsePaletteSettings({ followTheme: 1, lightBorder: 'DARK', selections })).toEqual({
    followTheme: false,
    lightBorder: 'light',
    selections: { good },
  });
});
