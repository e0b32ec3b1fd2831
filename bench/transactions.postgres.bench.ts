/*
 * Times the requests that tills, printing tablets and kitchen displays make against a database
 * with 100,000 payments. A closed and an open register day are created first, because the bulk
 * insert needs the ids of both. After that the test reads pages of the list, a day's report, the
 * receipts to print and the kitchen's orders, and holds each median to the same budget.
 */
import { randomUUID } from 'node:crypto';
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { openRegister } from '@local-backend/testing/openRegister';
import { it } from 'vitest';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Transactions');
/**
 * `as const` keeps the unit a literal type, which `report` asks for.
 */
const BUDGET = { budget: 200, unit: 'ms' } as const;

/**
 * Takes the restaurant, the open day and the closed day. Orders lie five minutes apart and end
 * now. The last 2,000 belong to the open day, whatever their date; the others have no day, and
 * their payments fall back to the closed one. Order 99,000 gets daily number 1,000, which 3 does
 * not divide, so it is paid by card, with an amount of 500 + 0.
 */
const TRADE = `
  with unwatched as (select set_config('gateway.unwatched', 'on', true)), placed as (
    insert into orders (
      restaurant_id, register_day_id, order_number, daily_order_number, customer_snapshot, customer_total_amount,
      placed_at, created_at
    )
    select
      $1, case when n > 98000 then $2::uuid end, n, n % 2000,
      jsonb_build_object('full_name', 'Guest ' || n, 'phone_e164', '+447700' || (100000 + n)), 500 + n % 9000, at, at
    from unwatched, generate_series(1, 100000) n, lateral (select now() - (100000 - n) * interval '5 minutes') t(at)
    returning *
  )
  insert into payment_transactions (
    restaurant_id, order_id, register_day_id, provider, payment_method, amount, captured_amount, created_at
  )
  select
    $1, id, coalesce(register_day_id, $3), 'stripe', case when daily_order_number % 3 = 0 then 'cash' else 'card' end,
    customer_total_amount, customer_total_amount, created_at
  from placed`;

it('among 100,000 payments, 2,000 of them today', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const { restaurantId, sql, api } = restaurant;
  const [past] = await sql.insert('pos_register_days', [
    { restaurant_id: restaurantId, status: 'closed', opened_at: '2020-01-01T10:00:00Z' },
  ]);
  const { registerDayId } = await openRegister(restaurant);
  await sql(TRADE, [restaurantId, registerDayId, past?.id]);
  // Gives the query planner statistics that match the rows just inserted; without them its plans
  // could rest on nearly empty tables.
  await sql('vacuum analyze');

  const page = (query: string) =>
    medianMs(() => api(`/api/pos/transactions?restaurant=${restaurantId}&${query}`));
  report('The first page of 100,000 payments', await page(''), BUDGET);
  report('A searched page of them, sorted by amount', await page('search=123&sort=amount'), BUDGET);
  // The search is the national form of +44770015, with which the phones of orders 50,000 to 59,999
  // begin.
  report('A page searched by phone, sorted by order', await page('search=0770015&sort=orderNumber'), BUDGET);

  // A new id for each run, so that no run repeats an earlier request.
  const generate = () =>
    api('/api/pos/reports', { restaurantId, test: false, kind: 'x', requestId: randomUUID() });
  report('The report of a 2,000-order day', await medianMs(generate), BUDGET);

  // Each tablet that prints asks for these after every change of an order.
  const receipts = `/api/pos/receipts?restaurant=${restaurantId}&test=false&device=${randomUUID()}`;
  report('The online orders to print', await medianMs(() => api(receipts)), BUDGET);

  // Each kitchen display, after every break of its connection and every change of a QR order.
  const kitchen = `/api/pos/orders?restaurant=${restaurantId}&test=false&index=true`;
  report('The orders of the kitchen', await medianMs(() => api(kitchen)), BUDGET);
});
