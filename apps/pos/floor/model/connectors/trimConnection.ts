import { along, distance, minus, type Point } from '@/lib/geometry';

type Inside = (point: Point) => boolean;

const SAMPLES_PER_UNIT = 2;
const BISECTIONS = 16;

/** The last point at which the segment leaves the area, if it does. */
function lastExit(from: Point, to: Point, inside: Inside): Point | null {
  const at = (share: number) => along(from, minus(to, from), share);
  const steps = Math.max(1, Math.ceil(distance(from, to) * SAMPLES_PER_UNIT));
  for (let step = steps; step >= 1; step--) {
    let within = (step - 1) / steps;
    let beyond = step / steps;
    if (!inside(at(within)) || inside(at(beyond))) continue;
    for (let round = 0; round < BISECTIONS; round++) {
      const middle = (within + beyond) / 2;
      if (inside(at(middle))) within = middle;
      else beyond = middle;
    }
    return at(beyond);
  }
  return null;
}

function afterLastExit(points: Point[], inside: Inside): Point[] {
  for (let index = points.length - 1; index >= 1; index--) {
    const [from, to] = [points[index - 1], points[index]];
    const exit = from && to && lastExit(from, to, inside);
    if (exit) return [exit, ...points.slice(index)];
  }
  return [];
}

/** The part of a route that lies between the two outlines; nothing when it is never outside both. */
export function trimConnectionToOutlines(points: Point[], insideStart: Inside, insideEnd: Inside): Point[] {
  return afterLastExit(afterLastExit(points, insideStart).reverse(), insideEnd).reverse();
}
