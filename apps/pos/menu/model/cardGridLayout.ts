// Drags repack the grid on the UI thread, so everything here is a worklet.

export const CARD_GAP = 7;
export const GRID_INSET = 10;
export const MIN_GRID_CELLS = 3;

const MAX_SPAN = 64;

/** In cells, in steps of a half. */
export type CardSize = { widthSpan: number; heightSpan: number };

export type CardToPack = Partial<CardSize> & { id: string };

export type CardPosition = CardSize & {
  /** The card's place in the packed list. */
  index: number;
  column: number;
  /** Counted from the top of the first page, as is `y`. */
  row: number;
  x: number;
  y: number;
};

export type CardPositions = Record<string, CardPosition>;

/** A rectangle's size in half cells. */
type Halves = { across: number; down: number };

export function cardSpan(value: unknown): number {
  'worklet';
  if (typeof value !== 'number' || !Number.isFinite(value)) return 1;
  return Math.min(MAX_SPAN, Math.max(0.5, Math.round(value * 2) / 2));
}

/** The gaps inside a card count as card. */
export function spanPixels(span: number, cell: number, gap?: number): number {
  'worklet';
  const between = gap ?? CARD_GAP;
  return Math.max(0, cardSpan(span) * (cell + between) - between);
}

/** Takes the half cells of a card whose corner is at the slot, if they are all on the page and free. */
function claim(taken: Uint8Array, page: Halves, slot: number, card: Halves): boolean {
  'worklet';
  const left = slot % page.across;
  const top = Math.floor(slot / page.across);
  if (left + card.across > page.across || top + card.down > page.down) return false;

  const end = slot + card.down * page.across;
  for (let line = slot; line < end; line += page.across) {
    for (let cell = line; cell < line + card.across; cell++) if (taken[cell]) return false;
  }
  for (let line = slot; line < end; line += page.across) taken.fill(1, line, line + card.across);
  return true;
}

/**
 * First fit in reading order on pages of half cells. Each size searches on from its own last place, so cards
 * of one size keep their order while cards of another size may still fill an earlier hole.
 */
export function packCards(
  cards: readonly CardToPack[],
  columns: number,
  rows: number,
  cellWidth: number,
  cellHeight: number,
  pageHeight: number,
  gap?: number,
): { positions: CardPositions; pageCount: number } {
  'worklet';
  const between = gap ?? CARD_GAP;
  const grid = { across: 2 * Math.max(MIN_GRID_CELLS, columns), down: 2 * Math.max(MIN_GRID_CELLS, rows) };
  const slotsPerPage = grid.across * grid.down;
  const pages: Uint8Array[] = [];
  const cursors: Record<string, number> = {};
  const positions: CardPositions = {};

  cards.forEach((card, index) => {
    const widthSpan = Math.min(grid.across / 2, cardSpan(card.widthSpan));
    const heightSpan = Math.min(grid.down / 2, cardSpan(card.heightSpan));
    const size = { across: 2 * widthSpan, down: 2 * heightSpan };
    const sizeKey = `${size.across}:${size.down}`;

    let slot = cursors[sizeKey] ?? 0;
    for (; ; slot++) {
      const taken = pages[Math.floor(slot / slotsPerPage)] ?? new Uint8Array(slotsPerPage);
      pages[Math.floor(slot / slotsPerPage)] = taken;
      if (claim(taken, grid, slot % slotsPerPage, size)) break;
    }
    cursors[sizeKey] = slot + 1;

    const page = Math.floor(slot / slotsPerPage);
    const column = (slot % grid.across) / 2;
    const top = Math.floor((slot % slotsPerPage) / grid.across) / 2;
    positions[card.id] = {
      index,
      column,
      row: page * rows + top,
      x: column * (cellWidth + between),
      y: page * pageHeight + top * (cellHeight + between),
      widthSpan,
      heightSpan,
    };
  });
  return { positions, pageCount: Math.max(1, pages.length) };
}

/** A page height is seldom whole, and a card at the very top must not round onto the page before. */
function pageAt(y: number, pageHeight: number): number {
  'worklet';
  return Math.floor(y / pageHeight + 1e-9);
}

export function cardPageCount(positions: CardPositions, pageHeight: number): number {
  'worklet';
  return Object.values(positions).reduce((count, { y }) => Math.max(count, pageAt(y, pageHeight) + 1), 1);
}

/** The cards of the page in view and its two neighbours, and the one being dragged. */
export function visibleCardIds(
  positions: CardPositions,
  scrollY: number,
  pageHeight: number,
  activeId: string | null,
): string[] {
  'worklet';
  const page = pageAt(scrollY, pageHeight);
  return Object.entries(positions)
    .filter(([id, { y }]) => id === activeId || Math.abs(pageAt(y, pageHeight) - page) <= 1)
    .map(([id]) => id);
}
