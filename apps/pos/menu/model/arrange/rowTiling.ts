import { randomBelow, randomOf } from '@/lib/randomChoice';
import type { Page, Tile } from './cutTiling';

/** Gives every part one unit, and the rest at random. The favoured part is sure of one more. */
function share(total: number, parts: number, favoured: number | null): number[] {
  const extras = Array.from({ length: total - parts }, (_, unit) =>
    unit === 0 && favoured !== null ? favoured : randomBelow(parts),
  );
  return Array.from({ length: parts }, (_, part) => 1 + extras.filter((to) => to === part).length);
}

/** Spreads the cards evenly over the rows. The feature row keeps a cell free for its wider card. */
function cardsPerRow(count: number, rowCount: number, width: number, featureRow: number | null): number[] {
  const rows = Array.from({ length: rowCount }, (_, row) => ({
    cards: 1,
    room: row === featureRow ? width - 1 : width,
  }));
  for (let placed = rowCount; placed < count; placed++) {
    const open = rows.filter(({ cards, room }) => cards < room);
    const fewest = Math.min(...open.map(({ cards }) => cards));
    const row = randomOf(open.filter(({ cards }) => cards === fewest));
    if (row) row.cards += 1;
  }
  return rows.map(({ cards }) => cards);
}

/** Lays a page out in full-width rows. "Sections" has one taller row, in which one card is wider. */
export function tileInRows({ width, height }: Page, count: number, style: 'bricks' | 'sections'): Tile[] {
  const wantedSections = Math.max(Math.ceil((count + 1) / width), Math.round(Math.sqrt(count)));
  const rowCount = style === 'bricks' ? Math.min(height, count) : Math.min(height - 1, count, wantedSections);
  const featureRow = style === 'sections' ? randomBelow(rowCount) : null;
  const counts = cardsPerRow(count, rowCount, width, featureRow);

  const tiles: Tile[] = [];
  let y = 0;
  for (const [row, rowHeight] of share(height, rowCount, featureRow).entries()) {
    const cards = counts[row] ?? 1;
    let x = 0;
    for (const cardWidth of share(width, cards, row === featureRow ? randomBelow(cards) : null)) {
      tiles.push({ x, y, width: cardWidth, height: rowHeight });
      x += cardWidth;
    }
    y += rowHeight;
  }
  return tiles;
}
