/*
 * Describes a table and its availability as zod schemas and infers the types from them, so that a
 * change to a schema changes its type too.
 */
import { z } from 'zod';

export const tableSchema = z.object({
  id: z.string(),
  name: z.string(),
  room_id: z.string(),
  room_name: z.string().optional(),
  seats_top: z.number(),
  seats_bottom: z.number(),
  seats_left: z.number(),
  seats_right: z.number(),
});

export type ReservationTable = z.infer<typeof tableSchema>;

/**
 * `reason` may be null but not missing.
 */
export const availableSchema = z.object({
  id: z.string(),
  name: z.string(),
  room_id: z.string(),
  room_name: z.string(),
  capacity: z.number(),
  available: z.boolean(),
  /** Why the table is not available. */
  reason: z.string().nullable(),
});

export type AvailableTable = z.infer<typeof availableSchema>;
