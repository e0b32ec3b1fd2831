import { along, type Edges, edgesOf, encloses, type Point, rotate } from '@/lib/geometry';

/** An area as closed polygons that do not cross. A polygon inside another is a hole in it. */
export interface Outline {
  polygons: Point[][];
  box: Edges;
}

export type Axis = 'x' | 'y';

export function outlineOf(polygons: Point[][]): Outline {
  return { polygons, box: edgesOf(polygons.flat()) };
}

export function placeOutline({ polygons }: Outline, centre: Point, rotation: number): Outline {
  return outlineOf(
    polygons.map((polygon) => polygon.map((point) => along(centre, rotate(point, rotation), 1))),
  );
}

/** Where a line that runs along `axis` at `level` enters and leaves the area, in rising order. */
export function crossings({ polygons }: Outline, axis: Axis, level: number): number[] {
  const found: number[] = [];
  const horizontal = axis === 'x';
  for (const polygon of polygons) {
    let from = polygon.at(-1);
    if (!from) continue;
    for (const to of polygon) {
      const before = (horizontal ? from.y : from.x) - level;
      const after = (horizontal ? to.y : to.x) - level;
      if (before > 0 !== after > 0)
        found.push(from[axis] + ((to[axis] - from[axis]) * before) / (before - after));
      from = to;
    }
  }
  return found.sort((a, b) => a - b);
}

export function outlineContains(outline: Outline, point: Point): boolean {
  if (!encloses(outline.box, point)) return false;
  return crossings(outline, 'x', point.y).filter((x) => x < point.x).length % 2 === 1;
}
