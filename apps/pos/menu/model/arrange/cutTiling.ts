import { randomBelow, randomOf } from '@/lib/randomChoice';

/** A rectangle of whole cells on a page. */
export type Tile = { x: number; y: number; width: number; height: number };

export type Page = Pick<Tile, 'width' | 'height'>;

type CutStyle = 'mosaic' | 'random';

const FEATURE = 2;
/** A mosaic cuts only tiles nearly as large as its largest. */
const NEARLY_LARGEST = 0.75;

const areaOf = (tile: Page) => tile.width * tile.height;
const coinToss = () => Math.random() < 0.5;

/** A large tile in one corner, the strip beside it, and the rest of the page. */
function featuredStart({ width, height }: Page): [Tile, Tile, Tile] {
  const atRight = coinToss();
  const atBottom = coinToss();
  const y = atBottom ? height - FEATURE : 0;
  return [
    { x: atRight ? width - FEATURE : 0, y, width: FEATURE, height: FEATURE },
    { x: atRight ? 0 : FEATURE, y, width: width - FEATURE, height: FEATURE },
    { x: 0, y: atBottom ? 0 : FEATURE, width, height: height - FEATURE },
  ];
}

function cutsAcrossWidth({ width, height }: Tile, style: CutStyle): boolean {
  if (height === 1 || width === 1) return height === 1;
  return style === 'mosaic' && width !== height ? width > height : coinToss();
}

function cut(tile: Tile, style: CutStyle): Tile[] {
  const [length, start] = cutsAcrossWidth(tile, style)
    ? (['width', 'x'] as const)
    : (['height', 'y'] as const);
  const first = style === 'mosaic' ? Math.round(tile[length] / 2) : 1 + randomBelow(tile[length] - 1);
  return [
    { ...tile, [length]: first },
    { ...tile, [length]: tile[length] - first, [start]: tile[start] + first },
  ];
}

/** Cuts a page into tiles, around one large tile that stays whole. */
export function tilePage(page: Page, count: number, style: CutStyle): Tile[] {
  const hasFeature = count >= 3 && count <= areaOf(page) - 3;
  let tiles: Tile[] = hasFeature ? featuredStart(page) : [{ x: 0, y: 0, ...page }];
  const feature = hasFeature ? tiles[0] : null;

  while (tiles.length < count) {
    const cuttable = tiles.filter((tile) => tile !== feature && areaOf(tile) > 1);
    const leastArea = style === 'mosaic' ? NEARLY_LARGEST * Math.max(...cuttable.map(areaOf)) : 0;
    const chosen = randomOf(cuttable.filter((tile) => areaOf(tile) >= leastArea));
    if (!chosen) break;
    tiles = tiles.flatMap((tile) => (tile === chosen ? cut(tile, style) : tile));
  }
  return tiles;
}
