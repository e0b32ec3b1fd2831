import type { App } from '../till';
import { ask, tenderOf, type Visit } from './visit';

export const sessionOf = ({ id, till }: Visit) => ({
  restaurantId: till.restaurant.restaurantId,
  sessionId: id,
});

/** Seats the guest at their table and answers the id of their ticket, however often it is asked. */
export async function openTableTicket(app: App, visit: Visit): Promise<string> {
  const { restaurant } = visit.till;
  await restaurant.sql(
    `insert into table_sessions (id, restaurant_id, table_id, guest_count)
     select $1, $2, $3, 1 where not exists (select from table_sessions where id = $1)`,
    [visit.id, restaurant.restaurantId, restaurant.seeded.floor.tableIds[visit.table]],
  );
  const { register, staff } = app.desk.till;
  const request = { registerId: register.id, staffId: staff.id, requestId: visit.id };
  return (await app.openSessionTicket(sessionOf(visit), request)).id;
}

/** From the table's drawer. A table that is free again has been paid. */
export async function payTable(app: App, visit: Visit) {
  const { restaurant, staff } = app.desk.till;
  const table = { ...sessionOf(visit), restaurant, staff, tableName: visit.table };
  const bill = await app
    .loadTableCheckout(table, new AbortController().signal)
    .catch((error: unknown) => (app.isSessionEnded(error) ? null : Promise.reject(error)));
  if (!bill) return;

  ask(visit, bill.tab.totalAmount);
  const checkout = app.createTablePayment(bill);
  const pay = () => checkout.pay(tenderOf(visit.guest));
  await (visit.guest.cancelsOnFailure ? pay() : pay().catch(pay));
  visit.paidAt.add(app.desk.till.register.name);
}
