/** The order of every per-side value. */
export const sides = ['top', 'right', 'bottom', 'left'] as const;

export type Side = (typeof sides)[number];

interface SeatingArrangement {
  id: string;
  /** What a screen reader says for its icon. */
  label: string;
}

export interface SquareArrangement extends SeatingArrangement {
  /** The sides that carry seats. */
  edges: Side[];
}

export interface CircularArrangement extends SeatingArrangement {
  /** The seats that a full circle of the smallest size would have. */
  startSeats: number;
  /** The degrees of the circle that carry seats, and the direction of their middle. */
  span: number;
  center: number;
}

export const DEFAULT_SQUARE_SEATING = 'square-4-sides';

export const arrangements: SquareArrangement[] = [
  { id: 'square-1-top', label: 'Top', edges: ['top'] },
  { id: 'square-1-right', label: 'Right', edges: ['right'] },
  { id: 'square-1-bottom', label: 'Bottom', edges: ['bottom'] },
  { id: 'square-1-left', label: 'Left', edges: ['left'] },
  { id: 'square-2-opposite-tb', label: 'Top and bottom', edges: ['top', 'bottom'] },
  { id: 'square-2-opposite-lr', label: 'Left and right', edges: ['left', 'right'] },
  { id: 'square-2-adjacent-tr', label: 'Top and right', edges: ['top', 'right'] },
  { id: 'square-2-adjacent-tl', label: 'Top and left', edges: ['top', 'left'] },
  { id: 'square-2-adjacent-br', label: 'Bottom and right', edges: ['bottom', 'right'] },
  { id: 'square-2-adjacent-bl', label: 'Bottom and left', edges: ['bottom', 'left'] },
  { id: 'square-3-no-top', label: 'Except top', edges: ['right', 'bottom', 'left'] },
  { id: 'square-3-no-right', label: 'Except right', edges: ['top', 'bottom', 'left'] },
  { id: 'square-3-no-bottom', label: 'Except bottom', edges: ['top', 'right', 'left'] },
  { id: 'square-3-no-left', label: 'Except left', edges: ['top', 'right', 'bottom'] },
  { id: DEFAULT_SQUARE_SEATING, label: 'All sides', edges: [...sides] },
];

/** Ids that stored tables may still carry. They are read, never written. */
export const formerSquareIds: Record<string, string> = {
  'square-1-side': 'square-1-top',
  'square-2-opposite': 'square-2-opposite-tb',
  'square-2-adjacent': 'square-2-adjacent-tr',
  'square-3-sides': 'square-3-no-top',
};

const fullCircle = (startSeats: number): CircularArrangement => ({
  id: `round-${startSeats}`,
  label: `Start with ${startSeats} seats`,
  startSeats,
  span: 360,
  center: 0,
});

const sector = (id: string, label: string, span: number, center: number): CircularArrangement => ({
  id: id.replaceAll(' ', '-'),
  label,
  startSeats: 4,
  span,
  center: center % 360,
});

const corners = ['top right', 'bottom right', 'bottom left', 'top left'];

export const DEFAULT_CIRCULAR_SEATING = fullCircle(4);

export const circularArrangements: CircularArrangement[] = [
  fullCircle(2),
  fullCircle(3),
  DEFAULT_CIRCULAR_SEATING,
  ...sides.map((side, turn) => sector(`round-half-${side}`, `Semicircle · ${side}`, 180, turn * 90)),
  ...corners.map((corner, turn) =>
    sector(`round-quarter-${corner}`, `Quarter circle · ${corner}`, 90, 45 + turn * 90),
  ),
  // The named corner stays free, so the seats are centred on the opposite one.
  ...corners.map((corner, turn) =>
    sector(
      `round-three-quarter-open-${corner}`,
      `Three-quarter circle · open ${corner}`,
      270,
      225 + turn * 90,
    ),
  ),
];
