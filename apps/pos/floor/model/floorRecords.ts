/*
 * Turns unknown data into typed rooms, tables and shapes, or throws an Error whose text joins the
 * messages of the broken rules. The table and shape schemas are nested in the room schema, which
 * adds the rules that span a whole list: its length, distinct ids and distinct table names. The
 * types are inferred from the same schemas, so a field changes in both at once. Callers must keep
 * the returned value, since parsing trims names and replaces colours. The small readers at the end
 * work on such a room and treat missing shapes as none.
 */
import { z } from 'zod';
import { WORLD_SIZE } from './world';

export const MAX_TABLES = 200;
export const MAX_SHAPES = 200;
export const MAX_POINTS = 100;
export const MAX_CORNER_RADIUS = 500;
export const MIN_TABLE_SIDE = 60;
export const MAX_TABLE_SIDE = 960;
export const MAX_LABEL_NUMBER = 99;

/**
 * These texts spell out the numbers, so a changed limit needs its message changed by hand too.
 */
export const TOO_MANY_TABLES = 'A room can contain up to 200 tables.';
export const TOO_MANY_SHAPES = 'A room can contain up to 200 shapes.';
export const TOO_MANY_POINTS = 'A shape can contain up to 100 points.';

/**
 * Both ends are included. Shape points may hold fractions; tables add `int()` for whole units.
 */
const coordinate = z.number().min(0).max(WORLD_SIZE);
const tableSide = z.int().min(MIN_TABLE_SIDE).max(MAX_TABLE_SIDE);
const sideSeats = z.int().min(0).max(64);
/**
 * Trimming comes before the length checks, so a name of spaces alone fails and padding does not
 * count towards the maximum.
 */
const name = (maxLength: number) => z.string().trim().min(1).max(maxLength);

const floorTableSchema = z
  .object({
    id: z.guid(),
    name: name(60),
    label_letter: z.string().max(60).nullish(),
    label_number: z.int().min(0).max(MAX_LABEL_NUMBER).nullish(),
    seating_arrangement: z.string().max(40).nullish(),
    shape: z.enum(['rectangle', 'square', 'circle']),
    x: coordinate.int(),
    y: coordinate.int(),
    width: tableSide,
    height: tableSide,
    rotation: z.int().min(0).max(359),
    seats_top: sideSeats,
    seats_right: sideSeats,
    seats_bottom: sideSeats,
    seats_left: sideSeats,
  })
  .refine((table) => seatCount(table) > 0, 'A table needs at least one seat.');

const floorPointSchema = z.object({ x: coordinate, y: coordinate });

/**
 * An open line needs two points and cannot be filled; a closed outline needs three. A list of
 * radii may be absent, but if present it must match the points one for one, because a radius is
 * looked up by its point's index.
 */
const floorShapeSchema = z
  .object({
    id: z.guid(),
    name: name(80),
    points: z.array(floorPointSchema).min(2).max(MAX_POINTS, TOO_MANY_POINTS),
    cornerRadii: z.array(z.number().min(0).max(MAX_CORNER_RADIUS)).max(MAX_POINTS).optional(),
    thickness: z.int().min(2).max(200),
    closed: z.boolean(),
    filled: z.boolean(),
    rounded: z.boolean(),
    // A stored colour is accepted, but every shape is drawn in the theme's.
    color: z
      .string()
      .regex(/^(auto|#[0-9a-fA-F]{6})$/)
      .transform(() => 'auto'),
  })
  .refine(
    ({ points, cornerRadii }) => !cornerRadii || cornerRadii.length === points.length,
    'Each corner needs a radius value.',
  )
  .refine(
    ({ points, closed, filled }) => (closed ? points.length >= 3 : !filled),
    'Filled shapes need a closed outline with at least three corners.',
  );

export type FloorPoint = z.infer<typeof floorPointSchema>;
export type FloorTable = z.infer<typeof floorTableSchema>;
export type FloorShape = z.infer<typeof floorShapeSchema>;

/**
 * A Set drops repeats: ['a', 'b', 'a'] leaves 2 of 3 values and fails. An empty list passes.
 */
const distinct = (values: string[]) => new Set(values).size === values.length;

/**
 * Taking the item schemas as arguments lets the full and the light check share the same room
 * rules. Table names are compared trimmed and in lower case, so "Bar 1" and "bar 1 " clash.
 */
function roomSchemaOf(table: z.ZodType<FloorTable>, shape: z.ZodType<FloorShape>) {
  return z
    .object({
      id: z.guid(),
      name: name(80),
      viewport_x: z.number().optional(),
      viewport_y: z.number().optional(),
      viewport_scale: z.number().optional(),
      revision: z.int().min(0),
      tables: z.array(table).max(MAX_TABLES, TOO_MANY_TABLES),
      shapes: z.array(shape).max(MAX_SHAPES, TOO_MANY_SHAPES).optional(),
    })
    .refine(({ shapes = [] }) => distinct(shapes.map(({ id }) => id)), 'Duplicate shape IDs.')
    .refine(({ tables }) => distinct(tables.map(({ id }) => id)), 'Duplicate table IDs.')
    .refine(
      ({ tables }) => distinct(tables.map((each) => each.name.trim().toLowerCase())),
      'Table names must be unique within a room.',
    );
}

const floorRoomSchema = roomSchemaOf(floorTableSchema, floorShapeSchema);
/**
 * `z.custom` without a check accepts any value and hands it on as the same object, so untouched
 * tables and shapes stay shared between rooms. The name and id rules still read each item.
 */
const roomRulesSchema = roomSchemaOf(z.custom<FloorTable>(), z.custom<FloorShape>());
const roomListSchema = z.array(z.object({ id: z.guid(), name: z.string(), revision: z.number() }));

/** Rooms are immutable: an edit makes a new room that shares every table and shape it did not touch. */
export type FloorRoom = z.infer<typeof floorRoomSchema>;
export type RoomSummary = z.infer<typeof roomListSchema>[number];

/** Fails with the messages of the broken rules, as one text fit for a notice. */
function parserOf<Value>(schema: z.ZodType<Value>) {
  return (value: unknown): Value => {
    const result = schema.safeParse(value);
    if (result.success) return result.data;
    // Many items may break the same rule; the Set keeps its message from being repeated.
    throw new Error([...new Set(result.error.issues.map(({ message }) => message))].join(' '));
  };
}

export const parseTable = parserOf(floorTableSchema);
export const parseShape = parserOf(floorShapeSchema);
export const parseRoom = parserOf(floorRoomSchema);
/** Checks the room itself, trusting that its tables and shapes have each been checked. */
export const parseRoomOfChecked = parserOf(roomRulesSchema);
export const parseRoomList = parserOf(roomListSchema);
/**
 * Zero is refused here, although a room's own revision may be 0.
 */
export const parseRevision = parserOf(z.int().positive());

type SeatCounts = Record<`seats_${'top' | 'right' | 'bottom' | 'left'}`, number>;

export function seatCount(table: SeatCounts): number {
  'worklet';
  return table.seats_top + table.seats_right + table.seats_bottom + table.seats_left;
}

/**
 * One shared array, so a room without shapes yields the same reference at each call. It must not
 * be mutated.
 */
const NO_SHAPES: FloorShape[] = [];

export const shapesOf = (room: Pick<FloorRoom, 'shapes'>): FloorShape[] => room.shapes ?? NO_SHAPES;

export const findTable = (room: FloorRoom, id: string) => room.tables.find((table) => table.id === id);

export const findShape = (room: FloorRoom, id: string) => room.shapes?.find((shape) => shape.id === id);

export const summaryOf = ({ id, name, revision }: FloorRoom): RoomSummary => ({ id, name, revision });
