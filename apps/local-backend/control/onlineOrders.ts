/*
 * Places an order as a guest on the restaurant's website would. The schema fills in whatever the
 * caller leaves out, assertOnMenu checks the titles, and a database function creates the order.
 * Check and order share a transaction, and a refused title stops the order before it is placed.
 */
import { z } from 'zod';
import type { Sql } from '../gateway/database/sql';
import { Refusal } from '../gateway/refusal';
import { control, forRestaurant } from './control';

const line = z.object({
  title: z.string(),
  quantity: z.int().positive().default(1),
  note: z.string().optional(),
  urgent: z.boolean().default(false),
});

/**
 * The standard items are set with prefault, so they are parsed like given ones: the bare title
 * 'Marinated olives' becomes a line with quantity 1.
 */
const onlineOrder = forRestaurant.extend({
  type: z.enum(['pickup', 'delivery']).default('pickup'),
  paid: z.boolean().default(true),
  isTest: z.boolean().default(false),
  name: z.string().default('Priya Shah'),
  phone: z.string().default('+447400123456'),
  /** Menu items, by title. */
  items: z
    .array(z.preprocess((item) => (typeof item === 'string' ? { title: item } : item), line))
    .min(1)
    .prefault([{ title: 'Calamari', quantity: 2 }, 'Marinated olives']),
  note: z.string().optional(),
  tip: z.int().nonnegative().default(0),
  scheduledFor: z.iso.datetime({ offset: true }).optional(),
});

/**
 * Items are typed by hand because preprocess accepts unknown input, which would let callers pass
 * anything.
 */
export type OnlineOrderInput = Omit<z.input<typeof onlineOrder>, 'restaurantId' | 'items'> & {
  items?: (string | z.input<typeof line>)[];
};

export interface PlacedOnlineOrder {
  orderId: string;
  /** The payment that was made, or the pending one that the counter is to collect. */
  transactionId: string;
  /** The number on the kitchen's card. */
  number: number;
  orderNumber: string;
  total: number;
}

/**
 * Titles must match exactly, capitals included. The first unknown one is named in the refusal, and
 * later ones go unmentioned.
 */
export async function assertOnMenu(sql: Sql, restaurantId: string, lines: { title: string }[]) {
  const menu = await sql<{ title: string }>('select title from items where restaurant_id = $1', [
    restaurantId,
  ]);
  const unknown = lines.find(({ title }) => !menu.some((item) => item.title === title));
  if (unknown) throw new Refusal(404, `The menu has no "${unknown.title}".`);
}

export const onlineOrderControls = {
  /** A guest orders on the restaurant's website, and pays there or on receiving the food. */
  'place-online-order': control(onlineOrder, ({ restaurantId, ...order }, { db }) =>
    db.transaction(async (sql) => {
      await assertOnMenu(sql, restaurantId, order.items);
      return sql.call<PlacedOnlineOrder>('private.place_online_order', {
        p_restaurant_id: restaurantId,
        p_order: order,
      });
    }),
  ),
};
