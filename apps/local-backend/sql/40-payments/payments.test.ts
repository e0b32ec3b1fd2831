import { describe, expect, it } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { openRegister } from '../../testing/openRegister';
import { placeOnlineOrder } from '../../testing/placeOnlineOrder';
import { openSampleTab, sampleLine, saveLines } from '../../testing/sampleTab';

type Row = Record<string, unknown>;

/** A restaurant with a tab of £6.50. */
async function restaurantWithTab() {
  const restaurant = await createRestaurant({ only: [] });
  const register = await openRegister(restaurant);
  const tab = await openSampleTab(restaurant, register);
  const ofTab = { p_tab_id: tab.id, p_staff_id: tab.staffId, p_is_test: false };
  const call = async (name: string, args = {}, { rpc }: Pick<typeof restaurant, 'rpc'> = restaurant) =>
    (await rpc<Row[]>(name, { ...ofTab, ...args }))[0]!;
  const rowsOf = (table: string) =>
    restaurant.sql<Row>(`select * from ${table} where restaurant_id = $1`, [restaurant.restaurantId]);
  return {
    restaurant,
    register,
    tab,
    cash: (received: number, tip = 0) =>
      call('complete_pos_cash_payment_with_mode', { p_cash_received_amount: received, p_tip_amount: tip }),
    card: (device?: Pick<typeof restaurant, 'rpc'>, isTest = false) =>
      call('complete_pos_external_card_payment', { p_is_test: isTest }, device),
    payLater: (isTest = false) => call('submit_pos_pay_later', { p_is_test: isTest }),
    newLink: async () =>
      (
        await restaurant.api<{ url: string }>('/api/pos/paylink', {
          tabId: tab.id,
          isTest: false,
          delivery: 'qr',
        })
      ).url,
    orders: () => rowsOf('orders'),
    payments: () => rowsOf('payment_transactions'),
    linkStatus: async () => (await rowsOf('pos_payment_link_status'))[0],
  };
}

const payOnPage = async (url: string) => (await fetch(url, { method: 'POST' })).text();

describe('at the counter', () => {
  it.each([
    { received: 650, tip: 0, change: 0 },
    { received: 1000, tip: 100, change: 250 },
    { received: 700, tip: 200, change: 0 },
  ])('cash of $received with a tip of $tip leaves $change in change', async ({ received, tip, change }) => {
    const { register, cash, orders, payments } = await restaurantWithTab();
    const total = 650 + tip;
    expect(await cash(received, tip)).toMatchObject({
      charge_amount: 650,
      change_given_amount: change,
      tip_amount: tip,
      total_amount: total,
    });
    expect(await orders()).toMatchObject([
      { payment_status: 'payment_confirmed', customer_total_amount: total },
    ]);
    expect(await payments()).toMatchObject([
      {
        provider: 'cash',
        captured_amount: total,
        staff_id: register.staffId,
        register_id: register.registerId,
        register_day_id: register.registerDayId,
      },
    ]);
  });

  it('a refused payment leaves no order behind', async () => {
    const { cash, orders } = await restaurantWithTab();
    await expect(cash(649)).rejects.toThrow('less than the total');
    await expect(cash(650, -1)).rejects.toThrow('cannot be negative');
    await expect(cash(9_999_999_999)).rejects.toThrow('too large');
    expect(await orders()).toEqual([]);
  });

  it('records what was taken by somebody who was removed from the team meanwhile', async () => {
    const { restaurant, tab, card, payments } = await restaurantWithTab();
    await restaurant.sql('update staff set is_active = false where id = $1', [tab.staffId]);
    await expect(saveLines(restaurant, tab, [sampleLine('Cake', 400)])).rejects.toThrow('not active');
    await restaurant.advanceClock(13 * 3_600_000);
    await expect(card()).rejects.toThrow('not active');
    await restaurant.advanceClock(-13 * 3_600_000);
    await card();
    expect(await payments()).toMatchObject([{ captured_amount: 650, staff_id: tab.staffId }]);
  });

  it('takes neither cash nor a card once the day is closed', async () => {
    const { restaurant, register, cash, card, orders } = await restaurantWithTab();
    await restaurant.sql(`update pos_register_days set status = 'closed' where id = $1`, [
      register.registerDayId,
    ]);
    await expect(cash(650)).rejects.toThrow('open a new day');
    await expect(card()).rejects.toThrow('open a new day');
    expect(await orders()).toEqual([]);
  });

  it('takes nothing for a tab that is leased to another device', async () => {
    const { restaurant, tab, cash, card, payLater, orders } = await restaurantWithTab();
    await restaurant.anotherDevice().rpc('claim_pos_tab_edit', { p_tab_id: tab.id });
    for (const take of [() => cash(650), card, payLater])
      await expect(take()).rejects.toThrow('active on another device');
    expect(await orders()).toEqual([]);
  });

  it('a repeat gets the first answer, unless it names another method', async () => {
    const { card, cash, payLater, payments } = await restaurantWithTab();
    const [first, second] = await Promise.all([card(), card()]);
    expect(second).toEqual(first);
    await expect(cash(1000)).rejects.toThrow('already been paid by card');
    await expect(payLater()).rejects.toThrow('already been paid');
    expect(await payments()).toMatchObject([{ provider: 'external_card', cash_received_amount: null }]);
  });

  it('of devices that pay one order together, one succeeds and the others are told', async () => {
    const { restaurant, payLater, card, payments } = await restaurantWithTab();
    await payLater();
    const outcomes = await Promise.allSettled([1, 2, 3, 4].map(() => card(restaurant.anotherDevice())));
    const refusals = outcomes.flatMap((outcome) =>
      outcome.status === 'rejected' ? outcome.reason.message : [],
    );
    expect(refusals).toEqual(Array(3).fill(expect.stringContaining('paid at another register')));
    expect(await payments()).toHaveLength(1);
  });

  it('paying later settles the same order', async () => {
    const { payLater, card, orders, payments } = await restaurantWithTab();
    const placed = await payLater();
    expect(await payLater()).toEqual(placed);
    expect(await card()).toMatchObject({ order_id: placed.order_id });
    expect(await orders()).toHaveLength(1);
    expect(await payments()).toHaveLength(1);
  });

  it.each([
    { sentOff: 'live', paid: 'live', isTest: false },
    { sentOff: 'test', paid: 'test', isTest: true },
    { sentOff: 'test', paid: 'live', isTest: false },
    { sentOff: 'live', paid: 'test', isTest: false },
  ])('an order sent off in $sentOff mode and paid in $paid mode is a test: $isTest', async (each) => {
    const { payLater, card, payments } = await restaurantWithTab();
    await payLater(each.sentOff === 'test');
    await card(undefined, each.paid === 'test');
    expect(await payments()).toMatchObject([{ is_test: each.isTest }]);
  });

  it('a pickup is collected once, at the total that was shown, and keeps its tip', async () => {
    const restaurant = await createRestaurant({ only: ['menu'] });
    const { registerId, staffId } = await openRegister(restaurant);
    const { orderId, transactionId, total } = await placeOnlineOrder(restaurant, { paid: false, tip: 200 });
    const open = () => restaurant.rpc('get_pos_unpaid_checkout', { p_order_id: orderId });
    const collect = (expectedTotal: number) =>
      restaurant.rpc('collect_storefront_pickup_payment', {
        p_order_id: orderId,
        p_transaction_id: transactionId,
        p_staff_id: staffId,
        p_register_id: registerId,
        p_expected_total: expectedTotal,
        p_method: 'cash',
        p_cash_received: 3000,
        p_tip: 100,
      });

    expect(await open()).toMatchObject({ collectionTransactionId: transactionId });
    await expect(collect(total - 1)).rejects.toThrow('total of this order has changed');
    const paid = await collect(total);
    expect(paid).toMatchObject({
      transactionId,
      tipAmountMinor: 300,
      totalAmountMinor: 2400,
      changeGivenAmountMinor: 600,
    });
    expect(await collect(total)).toEqual(paid);
    await expect(open()).rejects.toThrow('already been paid');
  });
});

describe('a link', () => {
  it('is opened, is paid once, and then shuts out the counter', async () => {
    const { restaurant, tab, newLink, linkStatus, cash, payments } = await restaurantWithTab();
    const url = await newLink();
    expect(await newLink()).toBe(url);
    expect(await (await fetch(url)).text()).toContain('no money moves');
    expect(await linkStatus()).toMatchObject({ opened_at: expect.anything(), paid_at: null });

    await Promise.all([payOnPage(url), payOnPage(url)]);
    expect(await payments()).toMatchObject([{ provider: 'stripe', captured_amount: 650 }]);
    expect(await restaurant.api(`/api/pos/paylink?tabId=${tab.id}`)).toMatchObject({ totalAmountMinor: 650 });
    await expect(cash(650)).rejects.toThrow('already paid for this order online');
  });

  it('dies when its order changes or is paid at the counter', async () => {
    const { restaurant, tab, newLink, linkStatus, card, payments } = await restaurantWithTab();
    const stale = await newLink();
    const sent = await linkStatus();
    const wasSent = async (dish: string, price: number) => {
      await saveLines(restaurant, tab, [sampleLine(dish, price)]);
      return (await linkStatus())?.sent_at;
    };
    expect([await wasSent('Wine', 900), await wasSent('Burrata', 650)]).toEqual([null, sent?.sent_at]);
    await wasSent('Wine', 900);
    expect(await payOnPage(stale)).toContain('This order has changed');
    const fresh = await newLink();
    expect(await payOnPage(stale)).toContain('no longer valid');
    await card();
    expect(await payOnPage(fresh)).toContain('nothing left to pay');
    expect(await payments()).toMatchObject([{ provider: 'external_card' }]);
    expect(await linkStatus()).toMatchObject({ paid_at: null });
  });

  it('and the counter, at the same moment, make one payment', async () => {
    const { newLink, card, orders, payments } = await restaurantWithTab();
    await Promise.allSettled([payOnPage(await newLink()), card()]);
    expect([(await orders()).length, (await payments()).length]).toEqual([1, 1]);
  });
});
