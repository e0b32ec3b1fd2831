/*
 * Builds a small SVG picture for each seating arrangement when the module loads, and keeps them in
 * a map under the arrangement's id. Square arrangements turn their edges into quarter turns, while
 * circular ones ask the seating rules for the angle of each seat. Both then pass through one
 * function that turns copies of a single chair about the table's centre.
 */
import { MIN_TABLE_SIDE } from '../floorRecords';
import { circularSeatAngle, circularSeatCount } from './seating';
import { arrangements, type CircularArrangement, circularArrangements, sides } from './seatingArrangements';

const OUTLINE = 'fill="none" stroke="currentColor" stroke-width="1.25"';
const SQUARE_TABLE = `<rect x="8.625" y="8.625" width="8.75" height="8.75" rx="0.375" ${OUTLINE}/>`;
const ROUND_TABLE = `<circle cx="13" cy="13" r="4.375" ${OUTLINE}/>`;
const TOP_CHAIR = 'M10.5 5V2.5a2.5 2.5 0 0 1 5 0V5Z';

function icon(table: string, chairAngles: number[]): string {
  // One chair is drawn above the table and turned about (13, 13), the middle of the view box and
  // of both table shapes.
  const chairs = chairAngles.map(
    (angle) => `<path d="${TOP_CHAIR}" fill="currentColor" transform="rotate(${angle} 13 13)"/>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 26 26">${table}${chairs.join('')}</svg>`;
}

function circularAngles(arrangement: CircularArrangement): number[] {
  // Counted for the smallest table, so the picture does not follow a real table's size.
  const count = circularSeatCount(MIN_TABLE_SIDE, arrangement);
  // On the diagonals, four chairs round a circle are not mistaken for four round a square.
  const turn = arrangement.id === 'round-4' ? 45 : 0;
  return Array.from({ length: count }, (_, seat) => circularSeatAngle(seat, count, arrangement) + turn);
}

/**
 * Relies on the order of `sides`: the first stays at the top and each later one is a further 90
 * degrees clockwise.
 */
const sideAngle = (side: (typeof sides)[number]) => sides.indexOf(side) * 90;

/** SVG markup by arrangement id, drawn in the current colour. */
export const seatingIcons: ReadonlyMap<string, string> = new Map([
  ...arrangements.map(({ id, edges }) => [id, icon(SQUARE_TABLE, edges.map(sideAngle))] as const),
  ...circularArrangements.map((each) => [each.id, icon(ROUND_TABLE, circularAngles(each))] as const),
]);
