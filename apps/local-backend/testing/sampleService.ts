/*
 * Inserts a small, linked set of rows straight into the tables, without the app's functions. Each
 * parent is added before the rows that carry its id, so the order of the calls matters.
 */
import { randomUUID } from 'node:crypto';
import type { TestRestaurant } from './createRestaurant';

/** One row in each shared table, joined up as a served table would leave them. Answers their ids. */
export async function insertSampleService({ sql, restaurantId }: TestRestaurant) {
  // Adds the restaurant's id to every row and answers the new row's id for the next insert to use.
  async function add(table: string, columns: object) {
    const [row] = await sql.insert(table, [{ restaurant_id: restaurantId, ...columns }]);
    return row!.id;
  }
  const registerId = await add('pos_registers', {
    device_id: randomUUID(),
    register_number: 90,
    name: 'Bar',
  });
  const customerId = await add('customers', { full_name: 'Sample Guest' });
  const roomId = await add('restaurant_rooms', { name: 'Cellar' });
  const tableId = await add('restaurant_tables', { room_id: roomId, name: 'C1' });
  const sessionId = await add('table_sessions', { table_id: tableId });
  const tabId = await add('tabs', { tab_number: 900, register_id: registerId, table_session_id: sessionId });
  await add('tab_items', { tab_id: tabId, position: 0, configuration: { title: 'Soup' } });
  // Shares the table session with the tab, which is what links the two; neither row names the
  // other.
  const orderId = await add('orders', {
    order_number: '900',
    table_session_id: sessionId,
    customer_id: customerId,
  });
  await add('order_items', { order_id: orderId, title_snapshot: 'Soup' });
  // Both amounts are equal, so the payment stands as captured in full.
  await add('payment_transactions', {
    order_id: orderId,
    provider: 'cash',
    amount: 650,
    captured_amount: 650,
  });
  return { registerId, customerId, roomId, tableId, sessionId, tabId, orderId };
}
