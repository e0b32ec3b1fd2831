import { type Context, Hono } from 'hono';
import type { z } from 'zod';
import type { Backend } from '../backend';
import type { Caller } from '../gateway/auth/caller';
import { jsonBody } from '../gateway/jsonBody';
import { Refusal } from '../gateway/refusal';

/** Open routes have no `caller`. */
export type ApiEnv = { Variables: { backend: Backend; caller: Caller } };
export type ApiContext = Context<ApiEnv>;

/** An area's endpoints, under their full paths. What they throw is answered as `{error}`. */
export const apiRoutes = () => new Hono<ApiEnv>();

/** A rule's own message is shown as it is; any other failure names the field. */
export function validated<Shape extends z.ZodType>(shape: Shape, value: unknown): z.output<Shape> {
  const result = shape.safeParse(value, {
    error: ({ path }) => `The request has no valid ${path?.join('.') || 'content'}.`,
  });
  if (!result.success) throw new Refusal(400, result.error.issues[0]?.message ?? 'The request is not valid.');
  return result.data;
}

export const readQuery = <Shape extends z.ZodType>(c: Context, shape: Shape) =>
  validated(shape, c.req.query());

export const readBody = async <Shape extends z.ZodType>(c: Context, shape: Shape) =>
  validated(shape, await jsonBody(c));

/** Calls a function with the caller's rights. */
export const callSql = <Answer = object>(c: ApiContext, name: string, args: object = {}) =>
  c.var.backend.db.asCaller(c.var.caller, (sql) => sql.call<Answer>(name, args));

/** Refuses with 403 unless the caller may open the restaurant. */
export const assertAccess = (c: ApiContext, restaurantId: string) =>
  callSql(c, 'private.assert_access', { p_restaurant_id: restaurantId });
