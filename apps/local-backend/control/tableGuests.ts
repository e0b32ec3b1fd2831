import { z } from 'zod';
import { Refusal } from '../gateway/refusal';
import { control, forRestaurant } from './control';
import { assertOnMenu } from './onlineOrders';

const qrOrder = forRestaurant.extend({
  table: z.string().default('T3'),
  name: z.string().default('Noah Bennett'),
  /** Menu items, by title. */
  items: z.array(z.string()).min(1).default(['Calamari', 'Marinated olives']),
  paid: z.boolean().default(false),
});

export const tableGuestControls = {
  /** A guest scans a table's code and orders a round, paid at once or left on the table's bill. */
  'order-by-qr': control(qrOrder, ({ restaurantId, table, name, items, paid }, { db }) =>
    db.transaction(async (sql) => {
      await assertOnMenu(
        sql,
        restaurantId,
        items.map((title) => ({ title })),
      );
      const [scanned] = await sql<{ id: string }>(
        'select id from restaurant_tables where restaurant_id = $1 and name = $2',
        [restaurantId, table],
      );
      if (!scanned) throw new Refusal(404, 'The restaurant has no such table.');
      return sql.call('private.place_qr_order', {
        p_table_id: scanned.id,
        p_guest_name: name,
        p_titles: items,
        p_is_paid: paid,
      });
    }),
  ),

  /** The back office sets the service charge, as a percentage; 0 for none. */
  'set-service-charge': control(
    forRestaurant.extend({ rate: z.number().min(0).max(100) }),
    ({ restaurantId, rate }, { db }) =>
      db.transaction(async (sql) => {
        await sql(
          `update restaurants set service_charge_type = 'percentage', service_charge_rate = $2 where id = $1`,
          [restaurantId, rate],
        );
        await sql.call('private.bump_revision', { p_restaurant_id: restaurantId, p_topic: 'menu' });
      }),
  ),
};
