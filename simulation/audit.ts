import type { TestRestaurant } from '@backend/testing/createRestaurant';
import { sumBy } from '@/lib/collections';
import type { Printout } from '@/platform/simulator/printers/printerBench';
import type { PrintWatch } from './printWatch';
import type { Visit } from './staff/visit';

// Each check answers what is wrong, in sentences. The guests' visits are the truth that the rest is held against.

type StoredOrder = { note: string; dishes: string[]; payments: string[] };

const isServed = ({ guest }: Visit) => guest.ending !== 'void';
const paidBy = ({ guest, totalMinor }: Visit) => totalMinor + guest.tipMinor;

function story({ guest, till }: Visit): string {
  const faults = guest.faults.map(({ mishap, at }) => `${mishap} at ${at}`);
  return `${guest.name} (${[till.name, guest.ending, ...faults].join(', ')})`;
}

function storedOrders({ sql }: TestRestaurant) {
  return sql<StoredOrder>(
    `select note,
       (select coalesce(jsonb_agg(title_snapshot), '[]') from order_items, generate_series(1, quantity)
        where order_id = orders.id) as dishes,
       (select coalesce(jsonb_agg(payment_method || ' ' || captured_amount), '[]') from payment_transactions
        where order_id = orders.id) as payments
     from orders`,
  );
}

/** Every guest has one order, of what they asked for, and one payment, of what they were asked. */
export async function auditOrders(restaurant: TestRestaurant, visits: Visit[]): Promise<string[]> {
  const stored = await storedOrders(restaurant);
  const served = visits.filter(isServed);
  const strays = stored.filter(({ note }) => !served.some(({ guest }) => guest.name === note));
  const drafts = await restaurant.sql<{ note: string }>(
    "select note from tabs where status = 'open' and total_amount > 0",
  );

  const problems = served.flatMap((visit) => {
    const orders = stored.filter(({ note }) => note === visit.guest.name);
    if (orders.length !== 1) return `${story(visit)} has ${orders.length} orders.`;
    const [{ dishes, payments }] = orders as [StoredOrder];
    const due = `${visit.guest.tender} ${paidBy(visit)}`;
    if (String(dishes.toSorted()) !== String(visit.guest.dishes.toSorted())) {
      return `${story(visit)} asked for ${visit.guest.dishes} and got ${dishes}.`;
    }
    return String(payments) === due ? [] : `${story(visit)} owed ${due} and paid [${payments}].`;
  });
  return [
    ...problems,
    ...strays.map(({ note }) => `Nobody asked for the order "${note}".`),
    ...drafts.map(({ note }) => `The draft "${note}" was left behind.`),
  ];
}

/** Every order's ticket came out once, or staff were told to check the paper. None came out twice. */
export async function auditTickets(visits: Visit[], paper: Printout[], printJobs: PrintWatch) {
  const problems: string[] = [];
  for (const visit of visits) {
    const { name } = visit.guest;
    const copies = paper.filter(({ text }) => text.includes(name));
    const wereTold = visit.wasWarned || printJobs.doubtfulTickets().some((text) => text.includes(name));
    const isMissing = isServed(visit) && !copies[0]?.complete && !wereTold;
    if (!isMissing && copies.length <= (isServed(visit) ? 1 : 0)) continue;
    const fault = isMissing ? 'no ticket, and nobody was told' : `${copies.length} tickets`;
    problems.push(`${story(visit)} has ${fault}. Its jobs: ${JSON.stringify(await printJobs.jobsOf(name))}`);
  }
  return problems;
}

/** The report's figures, added up from what the guests handed over. */
export function takingsOf(visits: Visit[]) {
  const paid = visits.filter(isServed);
  const paidIn = (tender: string) => paid.filter(({ guest }) => guest.tender === tender);
  return {
    payment_count: paid.length,
    gross_sales_minor: sumBy(paid, paidBy),
    cash_sales_minor: sumBy(paidIn('cash'), paidBy),
    card_sales_minor: sumBy(paidIn('card'), paidBy),
    tips_minor: sumBy(paid, ({ guest }) => guest.tipMinor),
  };
}
