import { randomUUID } from 'node:crypto';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ReportSnapshot, SavedReport } from '@/printing/model/reports/savedReport';
import type { TransactionsPage } from '@/transactions/model/list/transactionsQuery';
import { paymentDisplayStatus } from '@/transactions/model/paymentStatus';
import { type PaymentAdjustments, withRefundState } from '@/transactions/model/refunds/adjustments';
import type { Session } from '../../gateway/auth/auth';
import { insertPastTrade } from '../../seed/pastTrade';
import { connectDevice, createRestaurant, type TestRestaurant } from '../../testing/createRestaurant';
import { openRegister, type TestRegister } from '../../testing/openRegister';
import { placeOnlineOrder } from '../../testing/placeOnlineOrder';
import { openSampleTab, sampleLine } from '../../testing/sampleTab';
import { seatTable } from '../../testing/seatedTables';

const withMenu = (columns = {}) =>
  createRestaurant({ only: ['menu'], now: '2026-06-12T12:30:00+01:00', columns });

const pageOf = ({ api, restaurantId }: TestRestaurant, query = '') =>
  api<TransactionsPage>(`/api/pos/transactions?restaurant=${restaurantId}&${query}`);

/** A paid online order of £21.00. */
async function refundableOrder(restaurant: TestRestaurant) {
  const { orderId, transactionId: ledgerId } = await placeOnlineOrder(restaurant);
  const path = `/api/payments/adjustments?orderId=${orderId}`;
  const read = async () => (await restaurant.api<PaymentAdjustments>(path)).payments[0]!;
  const refund = async (amount: number, usedId?: string) => {
    const requestId = usedId ?? (await read()).refundRequestId;
    return restaurant.api(path, { orderId, ledgerId, requestId, amount, reason: 'duplicate' });
  };
  return { read, refund };
}

describe('the list', async () => {
  const restaurant = await createRestaurant({ now: '2026-06-12T12:30:00+01:00' });
  await insertPastTrade(restaurant.sql, restaurant.restaurantId, { days: 3, ordersADay: 15 });
  const unpaid = await placeOnlineOrder(restaurant, { paid: false, phone: '+447700900555' });
  const practice = await placeOnlineOrder(restaurant, { isTest: true });
  async function numbers(query: string) {
    const { rows } = await pageOf(restaurant, query);
    // A random id of a payment can begin with the four digits that are looked for.
    const digits = /search=\+?(\d{4})\b/.exec(query)?.[1];
    return rows.filter(({ id }) => !digits || !id.startsWith(digits)).map((row) => row.orderNumber);
  }

  it('pages without losing or repeating a row that sorts alike, and answers the last page for one beyond it', async () => {
    const pages = await Promise.all([0, 1, 9].map((page) => pageOf(restaurant, `sort=status&page=${page}`)));
    expect(pages.map(({ page, total, rows }) => [page, total, rows.length])).toEqual([
      [0, 46, 20],
      [1, 46, 20],
      [2, 46, 6],
    ]);
    expect(new Set(pages.flatMap(({ rows }) => rows.map(({ id }) => id))).size).toBe(46);
  });

  it.each([
    ['search=+1000+', ['1000']],
    ['search=07700+900555', [unpaid.orderNumber]],
    ['search=%2B44+(0)7700.900555', [unpaid.orderNumber]],
    ['search=1810', ['990']],
    [`search=${unpaid.transactionId.toUpperCase()}`, [unpaid.orderNumber]],
    ['search=%2315', ['1000', '985', '970']],
    ['search=%25', []],
    ['mode=test', [practice.orderNumber]],
    ['from=2026-06-11T23:00:00.000Z', [unpaid.orderNumber]],
    ['to=2026-06-09T11:30:00.000Z&sort=orderNumber&descending=false', ['956']],
    ['tab=refunds&sort=orderNumber&descending=false', ['978', '990', '996']],
    ['tab=disputes', ['968', '957']],
    ['status=success_cash_due&method=cash&method=external_card', [unpaid.orderNumber]],
  ])('answers %s', async (query, expected) => expect(await numbers(query)).toEqual(expected));

  it('finds a guest’s order by what the receipt calls it, and by the name', async () => {
    const dining = await createRestaurant({ only: ['floor', 'menu'] });
    const register = await openRegister(dining);
    for (const name of ['T1', 'T2', 'T4']) {
      const table = await seatTable(dining, register, name);
      await table.addFired([sampleLine(`${name} first`, 650)]);
      if (name === 'T4') await table.addFired([sampleLine('T4 second', 700)]);
      await table.pay();
    }
    await placeOnlineOrder(dining);
    const found = async (search: string) =>
      (await pageOf(dining, `search=${encodeURIComponent(search)}`)).rows.map(
        ({ order }) => order.items[0]?.title,
      );
    expect(await found('t4 #2')).toEqual(['T4 second']);
    // The day's second order is another guest's.
    expect(await found('#2')).toEqual(['T4 second', 'T2 first']);
    expect(await found('shah')).toEqual(['Calamari']);
  });

  it('filters by the very status that the app shows', async () => {
    const { statuses } = await pageOf(restaurant);
    expect(statuses.length).toBeGreaterThan(4);
    for (const status of statuses) {
      const { rows } = await pageOf(restaurant, `status=${status}`);
      expect(new Set(rows.map(paymentDisplayStatus))).toEqual(new Set([status]));
    }
  });

  it('names the choices made on a line', async () => {
    const [size] = await restaurant.sql<{ id: string; title: string }>(
      'select id, title from variations where restaurant_id = $1',
      [restaurant.restaurantId],
    );
    const line = {
      variations: [{ variationId: size!.id }],
      modifiers: [
        {
          modifierTitle: 'Fries',
          quantity: 1,
          nestedItem: { modifiers: [{ modifierTitle: 'Cheese', quantity: 1 }] },
        },
        { modifierTitle: 'Bacon', quantity: 2, nestedItem: null },
      ],
      tweaks: [{ text: 'No onion' }],
    };
    await restaurant.sql('update order_items set configuration_snapshot = $2 where order_id = $1', [
      practice.orderId,
      line,
    ]);
    const { rows } = await pageOf(restaurant, 'mode=test');
    expect(rows[0]?.order.items[0]?.options).toEqual([
      size!.title,
      'Fries',
      'Cheese',
      '2 × Bacon',
      'No onion',
    ]);
  });
});

it('lists a dispute among those of the day on which it was opened', async () => {
  const restaurant = await withMenu();
  await placeOnlineOrder(restaurant);
  await restaurant.advanceClock(48 * 3_600_000);
  await restaurant.control('dispute-payment');
  expect((await pageOf(restaurant, 'tab=disputes&from=2026-06-13T23:00:00.000Z')).total).toBe(1);
});

it('lists a discounted line at its full price, so that the lines add up to the subtotal', async () => {
  const restaurant = await withMenu();
  const wine = { ...sampleLine('Wine', 1000, 2), totalMinor: 1500, discount: { amountMinor: 500 } };
  const tab = await openSampleTab(restaurant, await openRegister(restaurant), [
    wine,
    sampleLine('Soup', 650),
  ]);
  await restaurant.rpc('complete_pos_cash_payment_with_mode', {
    p_tab_id: tab.id,
    p_staff_id: tab.staffId,
    p_is_test: false,
    p_cash_received_amount: 5000,
    p_tip_amount: 0,
  });
  expect((await pageOf(restaurant)).rows[0]?.order).toMatchObject({
    items: [{ lineTotalAmount: 2000 }, { lineTotalAmount: 650 }],
    subtotalAmount: 2650,
    discountAmount: 500,
    totalAmount: 2150,
  });
});

it('refuses an order that comes to more than can be stored in plain words', async () => {
  const restaurant = await withMenu();
  const lines = [sampleLine('Wine', 2_147_483_647, 2)];
  await expect(openSampleTab(restaurant, await openRegister(restaurant), lines)).rejects.toThrow(
    'This amount is too large.',
  );
});

describe('a refund', () => {
  it('is set aside while in flight, released if it fails, and counted once it settles', async () => {
    const restaurant = await withMenu();
    const { read, refund } = await refundableOrder(restaurant);
    await refund(2000);
    expect(await read()).toMatchObject({ remaining: 100, refunded_amount: 0 });
    await expect(refund(101)).rejects.toMatchObject({ status: 409 });

    expect((await pageOf(restaurant, 'tab=refunds')).total).toBe(1);
    await restaurant.control('fail-refunds');
    expect((await pageOf(restaurant, 'tab=refunds')).total).toBe(0);
    await refund(500);
    await restaurant.control('settle-refunds');
    expect(await read()).toMatchObject({
      remaining: 1600,
      refunded_amount: 500,
      status: 'partially_refunded',
    });

    await restaurant.control('dispute-payment');
    await expect(refund(1)).rejects.toThrow('disputed');
  });

  it('is made once by devices that ask together, and its repeat succeeds even when nothing is left', async () => {
    const restaurant = await withMenu();
    const { read, refund } = await refundableOrder(restaurant);
    const { refundRequestId } = await read();
    await Promise.all([1, 2, 3].map(() => refund(2100, refundRequestId)));
    await restaurant.control('settle-refunds');
    await refund(2100, refundRequestId);
    await expect(refund(300, refundRequestId)).rejects.toThrow('Another refund');
    expect(await read()).toMatchObject({ refunded_amount: 2100, refunds: [{ status: 'succeeded' }] });
  });

  it.each([
    ['JPY', 21, 5],
    ['KWD', 21_000, 5_000],
  ])('is counted in the minor units of %s, and listed in hundredths', async (currency, whole, part) => {
    const restaurant = await withMenu({ currency });
    const { read, refund } = await refundableOrder(restaurant);
    const [unrefunded] = (await pageOf(restaurant)).rows;
    await expect(refund(whole + 1)).rejects.toThrow('more than is left');
    await refund(part);
    await restaurant.control('settle-refunds');

    const payment = await read();
    expect(payment).toMatchObject({
      gross_amount: whole,
      remaining: whole - part,
      refunds: [{ amount: part }],
    });
    expect((await pageOf(restaurant)).rows[0]?.refundedAmount).toBe(500);
    expect(withRefundState(unrefunded!, { [payment.id]: payment }).refundedAmount).toBe(500);
  });

  it('cannot be made by a delegate, who may see the payment', async () => {
    const restaurant = await withMenu();
    const email = `support-${restaurant.restaurantId}@korvel.test`;
    const accountId = await restaurant.control('new-superadmin', { email, password: 'secret' });
    const session = await restaurant.control<Session>('new-session', { accountId });
    const { api } = connectDevice(restaurant.url, session.access_token);
    const { read, refund } = await refundableOrder({ ...restaurant, api });
    await expect(refund(1)).rejects.toThrow('An authorized owner');
    expect(await read()).toMatchObject({ remaining: 2100 });
  });
});

describe('a report', () => {
  const startClosing = ({ sql }: TestRestaurant, dayId: unknown) =>
    sql(
      `update pos_register_days
       set status = 'closed', control_sum_stage = 'closing', closed_at = private.now(restaurant_id)
       where id = $1`,
      [dayId],
    );

  async function closeOut(restaurant: TestRestaurant, register: TestRegister) {
    await startClosing(restaurant, register.registerDayId);
    await restaurant.sql('update pos_register_days set cash_register_id = $2 where id = $1', [
      register.registerDayId,
      register.registerId,
    ]);
    await restaurant.rpc('record_pos_control_sum', { ...register.at, p_amount_minor: 10_000 });
    const report = await restaurant.rpc<ReportSnapshot>('get_pos_closeout_report_v2', register.at);
    await restaurant.rpc('acknowledge_pos_closeout_report', register.at);
    return report;
  }

  const payByCard = (
    { rpc }: Pick<TestRestaurant, 'rpc'>,
    tab: { id: string; staffId: string },
    isTest = false,
  ) =>
    rpc('complete_pos_external_card_payment', {
      p_tab_id: tab.id,
      p_staff_id: tab.staffId,
      p_is_test: isTest,
    });

  async function tradingDay() {
    const restaurant = await withMenu();
    // Paid before opening time.
    const { refund } = await refundableOrder(restaurant);
    await restaurant.advanceClock(60_000);
    const register = await openRegister(restaurant);
    const { restaurantId, rpc, api } = restaurant;
    async function sellForCash(isTest: boolean) {
      const tab = await openSampleTab(restaurant, register, [sampleLine('Wine', 2000)]);
      const tender = { p_cash_received_amount: 5000, p_tip_amount: 150, p_is_test: isTest };
      await rpc('complete_pos_cash_payment_with_mode', {
        p_tab_id: tab.id,
        p_staff_id: tab.staffId,
        ...tender,
      });
    }
    await sellForCash(false);
    await sellForCash(true);
    await placeOnlineOrder(restaurant, { type: 'delivery', tip: 100 });
    await placeOnlineOrder(restaurant, { paid: false });
    await refund(500);
    await restaurant.control('settle-refunds');
    const generate = (test: boolean, requestId = randomUUID()) =>
      api<SavedReport>('/api/pos/reports', { restaurantId, kind: 'x', test, requestId });
    return { restaurant, register, refund, generate };
  }

  it('adds up what was collected, test and live apart, and is saved once for a request', async () => {
    const { generate } = await tradingDay();
    const requestId = randomUUID();
    const [live, again] = await Promise.all([generate(false, requestId), generate(false, requestId)]);
    expect(again).toEqual(live);
    expect(live.business_date).toBe('2026-06-12');
    expect(live.snapshot).toMatchObject({
      payment_count: 3,
      gross_sales_minor: 6700,
      card_sales_minor: 4550,
      card_food_minor: 4200,
      card_delivery_minor: 250,
      card_tips_minor: 100,
      card_refunds_minor: 500,
      cash_sales_minor: 2150,
      cash_food_minor: 2000,
      cash_tips_minor: 150,
      channel_breakdown: [
        { channel: 'pos', order_type: 'to_go', card_minor: 0, cash_minor: 2150 },
        { channel: 'storefront', order_type: 'delivery', card_minor: 2450 },
        { channel: 'storefront', order_type: 'pickup', card_minor: 2100, payment_count: 1 },
      ],
    });
    expect((await generate(true)).snapshot).toMatchObject({ gross_sales_minor: 2150, net_fee_percent: null });
  });

  it('counts what is paid online during the closing count only if the closeout is cancelled', async () => {
    const { restaurant, register, generate } = await tradingDay();
    await startClosing(restaurant, register.registerDayId);
    await restaurant.advanceClock(60_000);
    await placeOnlineOrder(restaurant);
    const { snapshot } = await generate(false);
    expect(snapshot.payment_count).toBe(3);
    const [latest] = (await pageOf(restaurant)).rows;
    expect(Date.parse(snapshot.as_of)).toBeLessThan(Date.parse(latest!.createdAt));
    await restaurant.rpc('cancel_pos_closeout', register.at);
    expect((await generate(false)).snapshot.payment_count).toBe(4);
  });

  it('is frozen by the closing count, which alone a repeat can change', async () => {
    const { restaurant, register, refund } = await tradingDay();
    await startClosing(restaurant, register.registerDayId);
    async function count(amount: number) {
      await restaurant.rpc('record_pos_control_sum', { ...register.at, p_amount_minor: amount });
      return restaurant.rpc<object>('get_pos_closeout_report_v2', register.at);
    }
    const first = await count(12_000);
    expect(first).toMatchObject({ is_test: false, expected_cash_minor: 12_150, cash_difference_minor: -150 });
    await refund(100);
    await restaurant.control('settle-refunds');
    expect(await count(12_150)).toEqual({ ...first, actual_cash_minor: 12_150, cash_difference_minor: 0 });
  });

  it.each([
    [false, { is_test: true, gross_sales_minor: 650 }],
    [true, { is_test: false, gross_sales_minor: 1300 }],
  ])(
    'closes a day as a test only if all that it took was one (real money: %s)',
    async (hasLiveSale, expected) => {
      const restaurant = await withMenu();
      const register = await openRegister(restaurant);
      await payByCard(restaurant, await openSampleTab(restaurant, register), true);
      if (hasLiveSale)
        await payByCard(restaurant, await openSampleTab(restaurant, register, [sampleLine('Soup', 1300)]));
      expect(await closeOut(restaurant, register)).toMatchObject({
        ...expected,
        register_name: 'Front counter',
      });
    },
  );

  it('bears the date of its first sale at a till, though somebody unlocked one the night before', async () => {
    const restaurant = await createRestaurant({ only: ['menu'], now: '2026-06-12T23:30:00+01:00' });
    const register = await openRegister(restaurant);
    await placeOnlineOrder(restaurant);
    await restaurant.advanceClock(9 * 3_600_000);
    await payByCard(restaurant, await openSampleTab(restaurant, register));
    expect(await closeOut(restaurant, register)).toMatchObject({ business_date: '2026-06-13' });
  });

  it('has each refund on the day that it was confirmed, and on no other', async () => {
    const { restaurant, register, refund } = await tradingDay();
    await refund(100);
    expect(await closeOut(restaurant, register)).toMatchObject({ card_refunds_minor: 500 });
    await restaurant.control('settle-refunds');

    const nextDay = await openRegister(restaurant);
    await refund(20);
    await restaurant.control('settle-refunds');
    expect(await closeOut(restaurant, nextDay)).toMatchObject({
      payment_count: 0,
      card_refunds_minor: 120,
    });
    expect(await closeOut(restaurant, await openRegister(restaurant))).toMatchObject({
      card_refunds_minor: 0,
    });
  });

  it('has a payment that was in flight at the close, at whichever register', async () => {
    const restaurant = await withMenu();
    const bar = restaurant.anotherDevice();
    const register = await openRegister(restaurant);
    const tab = await openSampleTab(
      bar,
      await openRegister(restaurant, { deviceId: bar.deviceId, name: 'Bar' }),
    );
    // This payment dawdles once it has been written.
    await restaurant.sql(
      `create function private.dawdle() returns trigger language plpgsql as $$ begin perform pg_sleep(1); return null; end $$`,
    );
    await restaurant.sql(
      `create trigger dawdle after insert on payment_transactions for each row
       when (new.restaurant_id = '${restaurant.restaurantId}') execute function private.dawdle()`,
    );
    onTestFinished(async () => void (await restaurant.sql('drop function private.dawdle cascade')));

    const payment = payByCard(bar, tab);
    const hasGotSoFar = `select exists (select from pg_stat_activity where wait_event = 'PgSleep')
      or exists (select from orders where pos_tab_id = $1)`;
    await vi.waitUntil(() => restaurant.sql.value(hasGotSoFar, [tab.id]), { timeout: 30_000 });
    expect(await closeOut(restaurant, register)).toMatchObject({
      gross_sales_minor: 650,
      register_name: 'All registers',
    });
    await payment;
  });
});
