import { isTableEnded } from '@/lib/posErrorMessages';
import type { App } from '../till';
import { ask, tenderOf, type Visit } from './visit';

export const sessionOf = ({ id, till }: Visit) => ({
  restaurantId: till.restaurant.restaurantId,
  sessionId: id,
});

const tableIdsOf = ({ till: { tables, restaurant } }: Visit) =>
  tables.map((name) => String(restaurant.seeded.floor.tableIds[name]));

/** Seats the guest at their table and answers the id of their ticket, however often it is asked. */
export async function openTableTicket(app: App, visit: Visit): Promise<string> {
  const { restaurant } = visit.till;
  // Those who sat down with an earlier guest, and ordered nothing, have left.
  await restaurant.sql(
    `update table_sessions session set ended_at = now()
     where ended_at is null and table_id = any ($1) and id <> $2
       and not exists (select from tabs where table_session_id = session.id)`,
    [tableIdsOf(visit), visit.id],
  );
  await restaurant.sql(
    `insert into table_sessions (id, restaurant_id, table_id, guest_count)
     select $1, $2, $3, 1 where not exists (select from table_sessions where id = $1)`,
    [visit.id, restaurant.restaurantId, restaurant.seeded.floor.tableIds[visit.table]],
  );
  const { register, staff } = app.desk().till;
  const request = { registerId: register.id, staffId: staff.id, requestId: visit.id };
  return (await app.openSessionTicket(sessionOf(visit), request)).id;
}

/** Null once the guest has paid. */
const findSession = (app: App, { till, tabId }: Visit) =>
  app.getTicketSession(till.restaurant.restaurantId, String(tabId));

/** Others have sat at the till's second table for longer. The guest joins them, with the table or with the ticket alone. */
export async function sitWithOthers(app: App, visit: Visit, how: 'tables joined' | 'ticket moved') {
  const { restaurantId, sql } = visit.till.restaurant;
  const [ownTableId, otherTableId] = tableIdsOf(visit) as [string, string];
  const seated = await findSession(app, visit);
  if (seated?.tableId !== ownTableId) return;
  await sql(
    `insert into table_sessions (restaurant_id, table_id, guest_count, started_at)
     values ($1, $2, 1, now() - interval '1 day') on conflict do nothing`,
    [restaurantId, otherTableId],
  );
  const { register, staff } = app.desk().till;
  const request = { registerId: register.id, staffId: staff.id, requestId: visit.id };
  if (how === 'tables joined') await app.joinTables(restaurantId, [ownTableId, otherTableId], request);
  else await app.moveSessionTicket(sessionOf(visit), String(visit.tabId), otherTableId);
}

/** From the table's drawer. A table that is free again has been paid. */
export async function payTable(app: App, visit: Visit) {
  const { restaurant, staff } = app.desk().till;
  const session = await findSession(app, visit);
  if (!session) return;
  const sessionId = session.id;
  const table = { restaurantId: restaurant.id, sessionId, restaurant, staff, tableName: visit.table };
  const bill = await app
    .loadTableCheckout(table, new AbortController().signal)
    .catch((error: unknown) => (isTableEnded(error) ? null : Promise.reject(error)));
  if (!bill) return;

  // After a lock this has no end, and nobody is asked for anything.
  const checkout = await app.createTablePayment(bill);
  ask(visit, bill.tab.totalAmount);
  const pay = () => checkout.pay(tenderOf(visit.guest));
  await (visit.guest.cancelsOnFailure ? pay() : pay().catch(pay));
  visit.paidAt.add(app.desk().till.register.name);
}
