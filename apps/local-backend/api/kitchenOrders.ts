/*
 * Feeds orders to the kitchen, either as a list, optionally as an index, or as the particular
 * orders asked for by id.
 */
import { z } from 'zod';
import { apiRoutes, callSql, readQuery } from './frame';

const feedQuery = z.object({
  restaurant: z.guid(),
  test: z.stringbool(),
  index: z.stringbool().default(false),
  ids: z
    .string()
    .transform((list) => list.split(','))
    .pipe(z.array(z.guid()))
    .optional(),
});

export const kitchenOrdersApi = apiRoutes().get('/api/pos/orders', async (c) => {
  const { restaurant, test, index, ids } = readQuery(c, feedQuery);
  const scope = { p_restaurant_id: restaurant, p_is_test: test };
  // Ids take precedence, and the index flag then has no effect. An empty ids parameter is refused,
  // since it splits into one invalid id.
  const feed = ids
    ? callSql(c, 'private.read_kitchen_orders', { ...scope, p_ids: ids })
    : callSql(c, 'private.list_kitchen_orders', { ...scope, p_as_index: index });
  return c.json(await feed);
});
