/**
 * Describes two rooms, with their tables and drawn shapes, as plain data in one coordinate system.
 * Table kinds fix size and seating once and are then placed by table, while wall and block both go
 * through shape. Seats are counted clockwise from the top, so [3, 1, 3, 1] puts three on each long
 * side and one at each end. Table names must be unique across both rooms, because seedFloor keys
 * the ids by name and a repeat would replace the earlier one.
 */
type Seats = [top: number, right: number, bottom: number, left: number];
type Corner = [x: number, y: number, radius?: number];

function kind(shape: string, width: number, height: number, seating_arrangement: string, seats: Seats) {
  const [seats_top, seats_right, seats_bottom, seats_left] = seats;
  return { shape, width, height, seating_arrangement, seats_top, seats_right, seats_bottom, seats_left };
}

const STOOL = kind('square', 60, 60, 'square-1-bottom', [0, 0, 1, 0]);
const TWO = kind('square', 60, 60, 'square-2-opposite-lr', [0, 1, 0, 1]);
const FOUR = kind('square', 60, 60, 'square-4-sides', [1, 1, 1, 1]);
const BOOTH = kind('rectangle', 120, 60, 'square-2-opposite-tb', [2, 0, 2, 0]);
const EIGHT = kind('rectangle', 180, 60, 'square-4-sides', [3, 1, 3, 1]);
const BANQUET = kind('rectangle', 300, 60, 'square-4-sides', [5, 1, 5, 1]);
const ROUND_TWO = kind('circle', 60, 60, 'round-2', [1, 0, 1, 0]);
const ROUND_THREE = kind('circle', 60, 60, 'round-3', [1, 1, 0, 1]);
const ROUND_FOUR = kind('circle', 60, 60, 'round-4', [1, 1, 1, 1]);
/**
 * Shares its arrangement with ROUND_FOUR; the counts 1 + 2 + 1 + 2 make it six seats.
 */
const ROUND_SIX = kind('circle', 120, 120, 'round-4', [1, 2, 1, 2]);
const CORNER_SEAT = kind('circle', 120, 120, 'round-three-quarter-open-top-left', [1, 1, 2, 1]);
const HALF_MOON = kind('circle', 120, 120, 'round-half-left', [1, 0, 1, 1]);

function table(
  label_letter: string,
  label_number: number,
  of: typeof FOUR,
  x: number,
  y: number,
  rotation = 0,
) {
  // The name joins letter and number, so 'T' and 7 become T7.
  return { name: `${label_letter}${label_number}`, label_letter, label_number, ...of, x, y, rotation };
}

function shape(name: string, filled: boolean, corners: Corner[]) {
  // Points and radii are parallel lists, where entry n of one belongs to entry n of the other, so
  // both must come from the same corners in the same order. A corner without a radius gets 0.
  return {
    name,
    points: corners.map(([x, y]) => ({ x, y })),
    cornerRadii: corners.map(([, , radius = 0]) => radius),
    thickness: filled ? 2 : 12,
    closed: filled,
    filled,
    rounded: true,
    color: 'auto',
  };
}

/**
 * The line is not closed from its last corner to its first. The dining room walls start at x 640
 * and end at x 760 on the bottom edge, which leaves a gap of 120.
 */
const wall = (name: string, ...corners: Corner[]) => shape(name, false, corners);

/**
 * Two opposite corners, top left and bottom right, are expanded to four, clockwise. The olive tree
 * is 80 by 80 with a radius of 40, half its side, and so comes out as a circle.
 */
const block = (name: string, [left, top]: Corner, [right, bottom]: Corner, radius: number) =>
  shape(name, true, [
    [left, top, radius],
    [right, top, radius],
    [right, bottom, radius],
    [left, bottom, radius],
  ]);

/** Both rooms lie between (200, 200) and (1200, 920). */
export const floorLayouts = [
  {
    name: 'Dining room',
    tables: [
      table('T', 1, BOOTH, 300, 320),
      table('T', 2, BOOTH, 300, 560),
      table('T', 3, BOOTH, 300, 800),
      table('T', 4, FOUR, 520, 320),
      table('T', 5, FOUR, 700, 320),
      table('T', 6, ROUND_SIX, 540, 560),
      table('T', 7, FOUR, 780, 560, 45),
      table('T', 8, EIGHT, 1040, 560),
      table('T', 9, TWO, 520, 800),
      table('T', 10, ROUND_TWO, 880, 800),
      table('T', 11, CORNER_SEAT, 1080, 800),
      table('B', 1, STOOL, 880, 320),
      table('B', 2, STOOL, 960, 320),
      table('B', 3, STOOL, 1040, 320),
      table('B', 4, STOOL, 1120, 320),
    ],
    shapes: [
      wall('Booth screen', [200, 440], [400, 440]),
      wall('Booth screen', [200, 680], [400, 680]),
      wall('Walls', [640, 920], [200, 920, 32], [200, 200, 32], [1200, 200, 32], [1200, 920, 32], [760, 920]),
      block('Bar', [840, 230], [1160, 280], 24),
      block('Host stand', [680, 800], [720, 840], 8),
    ],
  },
  {
    name: 'Terrace',
    tables: [
      table('P', 1, HALF_MOON, 340, 340),
      table('P', 2, ROUND_FOUR, 560, 340),
      table('P', 3, ROUND_FOUR, 840, 340),
      table('P', 4, ROUND_THREE, 1060, 340),
      table('P', 5, TWO, 320, 580, 90),
      table('P', 6, BANQUET, 700, 580),
      table('P', 7, TWO, 1080, 580, 90),
      table('P', 8, FOUR, 480, 800, 45),
      table('P', 9, FOUR, 920, 800, 45),
    ],
    shapes: [
      wall(
        'Railing',
        [640, 200],
        [200, 200, 32],
        [200, 920, 240],
        [1200, 920, 240],
        [1200, 200, 32],
        [760, 200],
      ),
      block('Olive tree', [660, 760], [740, 840], 40),
    ],
  },
];
