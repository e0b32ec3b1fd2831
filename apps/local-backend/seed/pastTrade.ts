/*
 * Fills the days before today with closed register days and their orders. It reads the opening
 * times, dishes and customers from the database, builds every day in memory through pastOrder, and
 * then inserts table by table. The menu must be stored first, since an order cannot be made
 * without a dish; without customers the orders simply have no guest.
 */
import { randomUUID } from 'node:crypto';
import type { Sql } from '../gateway/database/sql';
import type { SeedContext } from './context';
import { type PastOrder, pastOrder, type Regular } from './pastOrder';

const FLOAT_MINOR = 10_000;
const SERVICE_MS = 10 * 3_600_000;
/** Orders taken from now on are numbered from 1001. */
const LAST_ORDER_NUMBER = 1000;

interface TradePlan {
  days: number;
  ordersADay: number;
}

/**
 * Nothing is taken off for refunds, because pastOrder gives them to 'stripe' payments alone.
 */
const cashTaken = (trade: PastOrder[]) =>
  trade.reduce((sum, { payment }) => sum + (payment.provider === 'cash' ? payment.amount : 0), 0);

/** Closed days up to yesterday, served and paid, with a few refunds and disputes. Needs the menu. */
export async function insertPastTrade(sql: Sql, restaurantId: string, { days, ordersADay }: TradePlan) {
  // The series counts down from `days` to 1, so the oldest day comes first and numbers rise with
  // time. 11:30 is local time, turned into an instant by the restaurant's time zone.
  const openings = await sql<{ at: string }>(
    `select (private.today(id) - ago + time '11:30') at time zone timezone as at
     from restaurants, generate_series($2::integer, 1, -1) ago where id = $1`,
    [restaurantId, days],
  );
  // The fixed order matters, as pastOrder picks dishes by place in this list.
  const dishes = await sql<{ id: string; title: string; price: number }>(
    'select id, title, price_cents as price from items where restaurant_id = $1 and price_cents > 0 order by title',
    [restaurantId],
  );
  const regulars = await sql<Regular>(
    `select id, full_name, phone_e164 from customers where restaurant_id = $1 and phone_e164 <> '' order by phone_e164`,
    [restaurantId],
  );

  // With 7 days of 18 orders this is 1000 - 126 + 1 = 875, and the last order of the last day is
  // 875 + 108 + 17 = 1000.
  const firstNumber = LAST_ORDER_NUMBER - days * ordersADay + 1;
  const tradingDays = openings.map(({ at }, dayIndex) => {
    const id = randomUUID();
    const after = (ms: number) => new Date(new Date(at).getTime() + ms).toISOString();
    // Each order falls in the middle of its equal share of the ten hours. With 18 orders a share
    // is 2,000,000 ms, so the first comes 1,000,000 ms, or 16 minutes 40 seconds, after opening.
    const trade = Array.from({ length: ordersADay }, (_, index) =>
      pastOrder({
        number: firstNumber + dayIndex * ordersADay + index,
        dailyNumber: index + 1,
        dayId: id,
        at: after(Math.round(((index + 0.5) * SERVICE_MS) / ordersADay)),
        dishes,
        regulars,
      }),
    );
    const counts = { opening_amount: FLOAT_MINOR, closing_amount: FLOAT_MINOR + cashTaken(trade) };
    return { day: { id, status: 'closed', opened_at: at, closed_at: after(SERVICE_MS), ...counts }, trade };
  });

  const trade = tradingDays.flatMap((day) => day.trade);
  // Key order is insert order: days before the orders that carry their id, orders before lines and
  // payments, refunds after the payments they name.
  const tables = {
    pos_register_days: tradingDays.map(({ day }) => day),
    orders: trade.map(({ order }) => order),
    order_items: trade.flatMap(({ lines }) => lines),
    payment_transactions: trade.map(({ payment }) => payment),
    'private.refunds': trade.flatMap(({ refunds }) => refunds),
  };
  for (const [table, rows] of Object.entries(tables)) {
    await sql.insert(table, rows, { restaurant_id: restaurantId });
  }
  return trade;
}

/** Only the demo has a past: a test's restaurant holds no order that the test did not make. */
export async function seedPastTrade({ sql, restaurantId, isDemo }: SeedContext) {
  if (isDemo) await insertPastTrade(sql, restaurantId, { days: 7, ordersADay: 18 });
}
