import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { sumBy } from '@/lib/collections';
import type { Printout } from '@/platform/simulator/printers/printerBench';
import type { PrintWatch } from './printWatch';
import { sitsAtTable } from './script';
import { dishesOf, dueMinorOf, type Visit } from './staff/visit';

// Each check answers what is wrong, in sentences. The guests' visits are the truth that the rest is held against.

type StoredOrder = { note: string; dishes: string[]; payments: string[] };

const isServed = ({ guest }: Visit) => guest.ending !== 'void';
const paidBy = (visit: Visit) => dueMinorOf(visit) + visit.guest.tipMinor;
const listed = (dishes: readonly string[]) => [...dishes].sort().join(', ');

function told({ guest, till, struck }: Visit, problem: string): string {
  return `${guest.name} (${[till.name, guest.ending, ...struck].join(', ')}) ${problem}.`;
}

const tellOf = (visit: Visit, problems: (string | false)[]) =>
  problems.flatMap((problem) => (problem ? told(visit, problem) : []));

function wrongDishes(visit: Visit, where: string, dishes: string[]) {
  const asked = listed(dishesOf(visit));
  return listed(dishes) !== asked && `asked for ${asked}, but ${where} has ${listed(dishes)}`;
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

/** Every guest has one order, of what they asked for, and one payment, of what the menu says. */
export async function auditOrders(restaurant: TestRestaurant, visits: Visit[]): Promise<string[]> {
  const stored = await storedOrders(restaurant);
  const served = visits.filter(isServed);
  const strays = stored.filter(({ note }) => !served.some(({ guest }) => guest.name === note));
  const drafts = await restaurant.sql<{ note: string; dishes: string[] }>(
    `select note, array(select configuration->>'title' from tab_items where tab_id = tabs.id) as dishes
     from tabs where status = 'open' and total_amount > 0`,
  );

  const problems = served.flatMap((visit) => {
    const orders = stored.filter(({ note }) => note === visit.guest.name);
    if (orders.length !== 1) return told(visit, `has ${orders.length} orders`);
    const [{ dishes, payments }] = orders as [StoredOrder];
    const due = `${visit.guest.tender} ${paidBy(visit)}`;
    return tellOf(visit, [
      wrongDishes(visit, 'the order', dishes),
      visit.paidAt.size > 1 && `was told to have paid at ${[...visit.paidAt].join(' and ')}`,
      String(payments) !== due && `owed ${due} and paid [${payments}]`,
    ]);
  });
  return [
    ...visits.flatMap((visit) => tellOf(visit, visit.complaints)),
    ...problems,
    ...strays.map(({ note }) => `Nobody asked for the order "${note}".`),
    ...drafts.map(({ note, dishes }) => `The draft "${note}" of ${dishes} was left behind.`),
  ];
}

function dishesOn({ text }: Printout): string[] {
  const lines = [...text.matchAll(/^(\d+) (.+?) {2}£/gm)];
  return lines.flatMap(([, quantity, dish]) => Array<string>(Number(quantity)).fill(String(dish)));
}

function wrongTable({ guest, table, earlierTable }: Visit, { text }: Printout) {
  const title = text.split('\n', 1)[0];
  return (
    sitsAtTable(guest.ending) &&
    ![table, earlierTable].some((name) => text.startsWith(`${name} `)) &&
    `sat at ${table}, but the ticket says ${title}`
  );
}

function wrongTotal(visit: Visit, { text }: Printout) {
  const total = `£${(paidBy(visit) / 100).toFixed(2)}`;
  return !text.includes(`\nTOTAL  ${total}\n`) && `paid ${total}, which the receipt does not say`;
}

/** Every order has one ticket and one receipt that say what was bought, or staff were told to check the paper. */
export function auditPaper(visit: Visit, paper: Printout[], printJobs: PrintWatch): string[] {
  const { name, ending } = visit.guest;
  const own = paper.filter(({ text }) => text.includes(name));
  if (!isServed(visit)) return tellOf(visit, [own.length > 0 && 'was voided, and printed all the same']);

  const tickets = own.filter(({ printer }) => printer === 'kitchen');
  const bills = own.filter((each) => !tickets.includes(each) && each.text.includes('NOT PAID'));
  const receipts = own.filter((each) => !tickets.includes(each) && !bills.includes(each));

  function wrongCount(kind: 'kitchen' | 'receipt', copies: Printout[]) {
    const brokeOff = copies[0]?.complete === false;
    const isMissing = !copies[0]?.complete && !printJobs.isExcused(name, kind, { brokeOff });
    const fault = isMissing ? `no ${kind} print, and nobody was told` : `${copies.length} ${kind} prints`;
    return (
      (isMissing || copies.length > 1) && `has ${fault}; its jobs are ${printJobs.historyOf(name, kind)}`
    );
  }

  return tellOf(visit, [
    wrongCount('kitchen', tickets),
    wrongCount('receipt', receipts),
    bills.length > (ending === 'pay later' ? 1 : 0) && `has ${bills.length} unpaid bills`,
    ...own.map((each) => wrongDishes(visit, `the ${each.printer} paper`, dishesOn(each))),
    ...tickets.map((ticket) => wrongTable(visit, ticket)),
    ...receipts.map((receipt) => wrongTotal(visit, receipt)),
  ]);
}

/** The report's figures, added up from the menu and the guests' tips. */
export function takingsOf(visits: Visit[]) {
  const paid = visits.filter(isServed);
  const paidIn = (tender: string) => paid.filter(({ guest }) => guest.tender === tender);
  return {
    payment_count: paid.length,
    gross_sales_minor: sumBy(paid, paidBy),
    cash_sales_minor: sumBy(paidIn('cash'), paidBy),
    card_sales_minor: sumBy(paidIn('card'), paidBy),
    tips_minor: sumBy(paid, ({ guest }) => guest.tipMinor),
    card_refunds_minor: sumBy(paid, ({ refundedMinor }) => refundedMinor),
  };
}

/** The same figures, added up over every day that was closed, and the one that is open. */
export async function reportedTakings({ sql, restaurantId }: TestRestaurant, openDay: object) {
  const closed = await sql<{ snapshot: object }>(
    "select snapshot from private.reports where restaurant_id = $1 and source = 'closeout' and not is_test",
    [restaurantId],
  );
  const days = [openDay, ...closed.map(({ snapshot }) => snapshot)] as ReturnType<typeof takingsOf>[];
  const names = Object.keys(takingsOf([])) as (keyof ReturnType<typeof takingsOf>)[];
  return Object.fromEntries(names.map((name) => [name, sumBy(days, (day) => day[name])]));
}
