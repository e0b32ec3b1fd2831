/*
 * Builds the changed shapes and rooms that result from drawing, copying, cutting, extending and
 * joining shapes. Edits that add, remove or reorder points turn a shape into vertices, work on
 * that list and write it back, so that points and radii stay in step. Nothing passed in is
 * modified: results are new objects that reuse the untouched shapes. An edit that would break a
 * limit throws an Error, while a cut or join whose shape is not found returns the room as it was.
 */
import { clamp } from '@/lib/clamp';
import { along, distance, minus, samePoint } from '@/lib/geometry';
import { assetId } from '../assetId';
import {
  type FloorPoint,
  type FloorRoom,
  type FloorShape,
  findShape,
  MAX_POINTS,
  MAX_SHAPES,
  shapesOf,
  TOO_MANY_POINTS,
  TOO_MANY_SHAPES,
} from '../floorRecords';
import { insideWorld } from '../world';
import { snapShapePoint, translateShape } from './shapeMoves';
import { radiusAt } from './shapePath';

export const NEW_SHAPE_THICKNESS = 12;

/** A point travels with its corner radius through every cut, insertion and join. */
interface Vertex {
  point: FloorPoint;
  radius: number;
}

const verticesOf = (shape: FloorShape): Vertex[] =>
  shape.points.map((point, index) => ({ point, radius: radiusAt(shape, index) }));

/**
 * Writes one radius for each point, even where the shape had no list, which keeps the two lengths
 * equal as the schema demands.
 */
const withVertices = (shape: FloorShape, vertices: Vertex[]): FloorShape => ({
  ...shape,
  points: vertices.map(({ point }) => point),
  cornerRadii: vertices.map(({ radius }) => radius),
});

/**
 * A closed shape has no ends, so even its first and last index give false.
 */
export function isOpenEnd(shape: FloorShape, index: number): boolean {
  return !shape.closed && (index === 0 || index === shape.points.length - 1);
}

/** The room with these shapes, or none, in the place of the shape with this id. */
export function replaceShape(room: FloorRoom, id: string, ...shapes: FloorShape[]): FloorRoom {
  // `flatMap` unpacks the replacements in place, so the drawing order holds: replacing B in A, B,
  // C with two pieces gives A, B1, B2, C. With no replacement the shape is removed.
  return { ...room, shapes: shapesOf(room).flatMap((shape) => (shape.id === id ? shapes : shape)) };
}

export function newShape(room: FloorRoom, points: FloorPoint[], closed: boolean): FloorShape {
  return {
    id: assetId(),
    name: `Shape ${shapesOf(room).length + 1}`,
    points,
    thickness: NEW_SHAPE_THICKNESS,
    closed,
    filled: false,
    rounded: false,
    color: 'auto',
  };
}

/**
 * The name is cut to 75 characters because " copy" adds 5, and the schema allows 80.
 */
export function copyOfShape(room: FloorRoom, shape: FloorShape): FloorShape {
  if (shapesOf(room).length >= MAX_SHAPES) throw new Error(TOO_MANY_SHAPES);
  return {
    ...translateShape(shape, { x: 20, y: 20 }),
    id: assetId(),
    name: `${shape.name.slice(0, 75)} copy`,
  };
}

/** The open pieces left when these points are taken out. A lone point is no piece. */
function cutShapePoints(shape: FloorShape, indexes: readonly number[]): FloorShape[] {
  // Indexes without a point are ignored; if none remain, the shape comes back whole and still
  // closed.
  const cut = indexes.filter((index) => shape.points[index]);
  if (cut.length === 0) return [shape];
  const marked = verticesOf(shape).map((vertex, index) => (cut.includes(index) ? null : vertex));
  // Starting at a cut keeps the closing edge of an outline inside a piece.
  const start = shape.closed ? Math.min(...cut) : 0;
  // Each cut opens a new run. For a square cut at point 1 the order is cut, 2, 3, 0, giving an
  // empty run and the piece 2, 3, 0, which holds the closing edge from 3 to 0.
  const runs: Vertex[][] = [[]];
  for (const vertex of [...marked.slice(start), ...marked.slice(0, start)]) {
    if (vertex) runs.at(-1)?.push(vertex);
    else runs.push([]);
  }
  // A corner beside a cut becomes the end of a line, where there is nothing left to round.
  const withSharpEnds = (run: Vertex[]) =>
    run.map((vertex, index) => (index === 0 || index === run.length - 1 ? { ...vertex, radius: 0 } : vertex));
  return runs
    .filter((run) => run.length >= 2)
    .map((run) => withVertices({ ...shape, closed: false, filled: false }, withSharpEnds(run)));
}

export function cutPoints(room: FloorRoom, shapeId: string, indexes: readonly number[]): FloorRoom {
  const shape = findShape(room, shapeId);
  if (!shape) return room;
  // The first piece keeps the shape's id and name. The others need ids of their own, since a room
  // refuses duplicates.
  const pieces = cutShapePoints(shape, indexes).map((piece, index) =>
    index === 0 ? piece : { ...piece, id: assetId(), name: `${shape.name.slice(0, 68)} · ${index + 1}` },
  );
  // The cut shape leaves the count before its pieces join it: in a room of 200, one piece still
  // fits but two make 201.
  if (shapesOf(room).length - 1 + pieces.length > MAX_SHAPES) {
    throw new Error('This cut would exceed 200 shapes.');
  }
  return replaceShape(room, shapeId, ...pieces);
}

function distanceToSegment(point: FloorPoint, from: FloorPoint, to: FloorPoint): number {
  const edge = minus(to, from);
  const offset = minus(point, from);
  // The share is how far along the edge the nearest point lies, clamped to stay between its ends.
  // For an edge from 0 to 80 and a point at 100 it is 1.25, clamped to 1, so the distance is 20.
  // The `|| 1` avoids dividing by zero when both ends coincide.
  const share = (offset.x * edge.x + offset.y * edge.y) / (edge.x ** 2 + edge.y ** 2 || 1);
  return distance(point, along(from, edge, clamp(share, 0, 1)));
}

function nearestSegment({ points, closed }: FloorShape, point: FloorPoint): number {
  const distances = points.map((from, index) => {
    // An open shape has no segment after its last point; Infinity keeps that index from winning.
    const to = points[closed ? (index + 1) % points.length : index + 1];
    return to ? distanceToSegment(point, from, to) : Infinity;
  });
  return distances.indexOf(Math.min(...distances));
}

/** Adds a point on the nearest segment or, given an end's index, beyond that end. */
export function insertPoint(shape: FloorShape, point: FloorPoint, endIndex?: number): FloorShape {
  if (shape.points.length >= MAX_POINTS) throw new Error(TOO_MANY_POINTS);
  const vertices = verticesOf(shape);
  if (endIndex === undefined) {
    // The segment's index is that of its starting point, so the new point goes one place later. On
    // a closing edge that place is the end of the list.
    vertices.splice(nearestSegment(shape, point) + 1, 0, { point: insideWorld(point), radius: 0 });
  } else {
    const place = endIndex === 0 && !shape.closed ? 0 : endIndex + 1;
    vertices.splice(place, 0, { point: snapShapePoint(point), radius: 0 });
  }
  return withVertices(shape, vertices);
}

/** The two ends close the shape; any other pair is merged into the second point. */
function joinOwnPoints(shape: FloorShape, first: number, second: number): FloorShape {
  if (isOpenEnd(shape, first) && isOpenEnd(shape, second)) {
    if (shape.points.length < 3) throw new Error('Add another point before closing this shape.');
    return { ...shape, closed: true };
  }
  const vertices = verticesOf(shape).filter((_, index) => index !== first);
  if (vertices.length < 2) throw new Error('A shape needs at least two points.');
  // A triangle that loses a corner has two points left, so it becomes an open line and gives up
  // its fill.
  const closed = shape.closed && vertices.length >= 3;
  return withVertices({ ...shape, closed, filled: closed && shape.filled }, vertices);
}

function joinEnds(a: FloorShape, endA: number, b: FloorShape, endB: number): FloorShape {
  if (!isOpenEnd(a, endA) || !isOpenEnd(b, endB))
    throw new Error('Join separate shapes using their endpoints.');
  // A is turned so that its joined end comes last, and B so that its joined end comes first.
  // Joining 1, 2, 3 at its start to 9, 8 at its start gives 3, 2, 1, 9, 8.
  const head = endA === 0 ? verticesOf(a).reverse() : verticesOf(a);
  const tail = endB === 0 ? verticesOf(b) : verticesOf(b).reverse();
  const [pointA, pointB] = [a.points[endA], b.points[endB]];
  // Ends that already meet keep only A's vertex, as a repeated point would make a segment of no
  // length.
  const touching = pointA && pointB && samePoint(pointA, pointB);
  const vertices = [...head, ...tail.slice(touching ? 1 : 0)];
  if (vertices.length > MAX_POINTS) throw new Error('A joined shape can contain up to 100 points.');
  return withVertices(a, vertices);
}

/** Joins the selected point (shape A) with the tapped one (shape B). Two shapes become shape A. */
export function joinPoints(
  room: FloorRoom,
  idA: string,
  indexA: number,
  idB: string,
  indexB: number,
): FloorRoom {
  const a = findShape(room, idA);
  const b = findShape(room, idB);
  if (!a?.points[indexA] || !b?.points[indexB]) return room;
  // `findShape` returns the room's own objects, so comparing references tells whether both points
  // lie on one shape.
  if (a !== b) return replaceShape(replaceShape(room, idB), idA, joinEnds(a, indexA, b, indexB));
  return indexA === indexB ? room : replaceShape(room, idA, joinOwnPoints(a, indexA, indexB));
}
