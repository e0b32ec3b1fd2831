import { byPosition, groupBy, indexById } from '@/lib/collections';
import { packCards } from '../cardGridLayout';
import type { MenuSnapshot } from '../menuSnapshot';
import type { ItemView } from '../menuViews';
import { assignAutomaticItemColors, type ColorScheme } from '../palettes/automaticColors';
import type { PaletteSettings } from '../palettes/paletteSettings';
import type { PaletteMode, SpectrumSelection } from '../palettes/spectrum';
import type { CardLook } from './cardLook';
import { type QuickLayoutStyle, quickLayout } from './quickLayout';

/** One category's cards while they are being arranged. The sizes are those of every category. */
export type Arrangement = CardLook & {
  categoryId: string;
  order: string[];
  /** Null is the default background. */
  colors: ReadonlyMap<string, string | null>;
  darkBevels: ReadonlyMap<string, number>;
  lightBevels: ReadonlyMap<string, number>;
};

export type GridShape = { columns: number; rows: number };

export type ItemColorRow = Pick<ItemView, 'id' | 'colorHex' | 'darkBevel' | 'lightBevel'>;

export function arrangementOf(categoryId: string, listed: readonly ItemView[], look: CardLook): Arrangement {
  return {
    categoryId,
    order: listed.map(({ id }) => id),
    ...look,
    colors: new Map(listed.map((item) => [item.id, item.colorHex])),
    darkBevels: new Map(listed.map((item) => [item.id, item.darkBevel])),
    lightBevels: new Map(listed.map((item) => [item.id, item.lightBevel])),
  };
}

/** The ids that are on offer, in the wanted order, with those that it does not name behind them. */
function inWantedOrder(wanted: readonly string[], offered: readonly string[]): string[] {
  const isOffered = new Set(offered);
  return [...new Set([...wanted.filter((id) => isOffered.has(id)), ...offered])];
}

/** The category's items as arranged. Items may have joined or left it since the arranging began. */
export function arrangedItems(
  { order, colors, darkBevels, lightBevels }: Arrangement,
  listed: readonly ItemView[],
) {
  const items = indexById(listed);
  return inWantedOrder(order, [...items.keys()]).flatMap((id): ItemView[] => {
    const item = items.get(id);
    if (!item) return [];
    const colorHex = colors.has(id) ? (colors.get(id) ?? null) : item.colorHex;
    const darkBevel = darkBevels.get(id) ?? item.darkBevel;
    return [{ ...item, colorHex, darkBevel, lightBevel: lightBevels.get(id) ?? item.lightBevel }];
  });
}

export function withPalette(arrangement: Arrangement, change: Partial<PaletteSettings>): Arrangement {
  return { ...arrangement, palette: { ...arrangement.palette, ...change } };
}

export function withQuickLayout(
  arrangement: Arrangement,
  style: QuickLayoutStyle,
  grid: GridShape,
): Arrangement {
  const { order, sizes } = quickLayout(arrangement.order, style, grid.columns, grid.rows);
  const laidOut = { ...arrangement, order, sizes: { ...arrangement.sizes, ...sizes } };
  return style === 'mosaic' ? withPalette(laidOut, { lightBorder: 'dark' }) : laidOut;
}

function withSelections(
  arrangement: Arrangement,
  ids: readonly string[],
  chosen: PaletteSettings['selections'],
) {
  const others = Object.entries(arrangement.palette.selections).filter(([id]) => !ids.includes(id));
  return withPalette(arrangement, { selections: { ...Object.fromEntries(others), ...chosen } });
}

export function withColor(
  arrangement: Arrangement,
  id: string,
  color: string,
  selection?: SpectrumSelection,
): Arrangement {
  const colors = new Map(arrangement.colors).set(id, color);
  return withSelections({ ...arrangement, colors }, [id], selection ? { [id]: selection } : {});
}

export function withBevel(
  arrangement: Arrangement,
  id: string,
  bevel: number,
  mode: PaletteMode,
): Arrangement {
  const bevels = mode === 'dark' ? 'darkBevels' : 'lightBevels';
  return { ...arrangement, [bevels]: new Map(arrangement[bevels]).set(id, bevel) };
}

/** Each page's cards in reading order, and how many cells each card covers. */
function compositionOf({ order, sizes }: Arrangement, { columns, rows }: GridShape) {
  const { positions } = packCards(
    order.map((id) => ({ id, ...sizes[id] })),
    columns,
    rows,
    1,
    1,
    rows,
    0,
  );
  const placed = Object.entries(positions).sort(([, a], [, b]) => a.row - b.row || a.column - b.column);
  const pages = groupBy(placed, ([, { row }]) => Math.floor(row / rows));
  return {
    pages: Array.from(pages.values(), (page) => page.map(([id]) => id)),
    areas: Object.fromEntries(placed.map(([id, { widthSpan, heightSpan }]) => [id, widthSpan * heightSpan])),
  };
}

export function withAutomaticColors(
  arrangement: Arrangement,
  scheme: ColorScheme,
  mode: PaletteMode,
  grid: GridShape,
): Arrangement {
  const { order } = arrangement;
  const composition = scheme === 'bauhaus' ? compositionOf(arrangement, grid) : undefined;
  const { colors, selections } = assignAutomaticItemColors(
    order,
    scheme,
    mode,
    arrangement.colors,
    composition?.pages,
    composition?.areas,
  );
  const flat = new Map(order.map((id) => [id, 0]));
  const bevels = scheme === 'bauhaus' && { darkBevels: flat, lightBevels: flat };
  return withSelections({ ...arrangement, colors, ...bevels }, order, selections);
}

/** The order of all the category's own rows. Items that it shows through a subcategory have none. */
export function categoryOrderOf(
  snapshot: MenuSnapshot,
  categoryId: string,
  arrangedIds: readonly string[],
): string[] {
  const rows = byPosition(snapshot.categoryItems.filter((row) => row.category_id === categoryId));
  return inWantedOrder(
    arrangedIds,
    rows.map((row) => row.item_id),
  );
}

export function withSavedArrangement(
  snapshot: MenuSnapshot,
  categoryId: string,
  order: readonly string[],
  colorRows: readonly ItemColorRow[],
): MenuSnapshot {
  const colored = indexById(colorRows);
  return {
    ...snapshot,
    categoryItems: snapshot.categoryItems.map((row) => {
      const position = row.category_id === categoryId ? order.indexOf(row.item_id) : -1;
      return position < 0 ? row : { ...row, position };
    }),
    items: snapshot.items.map((item) => {
      const row = colored.get(item.id);
      if (!row) return item;
      return {
        ...item,
        color_hex: row.colorHex,
        pos_dark_bevel: row.darkBevel,
        pos_light_bevel: row.lightBevel,
      };
    }),
  };
}
