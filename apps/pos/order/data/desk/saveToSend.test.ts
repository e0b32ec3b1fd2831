import { describe, expect, it, vi } from 'vitest';
import { CARD_TENDER, cashTender } from '@/payments/data/posPayments';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { NOW, withSavedOrder } from '../../testing/atTheCounter';
import { campaignOf } from '../../testing/campaignOf';

type Counter = Awaited<ReturnType<typeof withSavedOrder>>;

const LATER = { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' };
const DELIVERY = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane', instructions: '' };

const ROADS = {
  card: (till: Counter) => till.completePayment(till.desk(), CARD_TENDER),
  cash: (till: Counter) => till.completePayment(till.desk(), cashTender(5000, 0)),
  'pay later': (till: Counter) => till.payLater(till.desk()),
  fire: (till: Counter) => till.fireTicket(till.desk(), NOW),
};

function justBeforeTheCharge({ device }: Counter, happen: () => Promise<unknown>) {
  for (const charge of ['complete_pos', 'submit_pos_pay_later']) device.beforeRequests(charge, happen);
}

const shownOrder = ({ state }: Counter) => {
  const { priced, checkoutPrices } = state();
  return { total: priced.totalAmountMinor, isCheckingOut: checkoutPrices !== null };
};

describe('a save that arrives after a newer one', () => {
  const ALL_THREE = [{ total: 2150, dishes: ['Calamari', 'Burrata', 'Marinated olives'] }];

  async function checkOutPastLateSave(till: Counter) {
    const arrive = till.device.delayNextRequest('save_pos_tab_draft');
    await till.tap('Burrata');
    await expect(till.desk().flushTabDraft()).rejects.toThrow();
    await till.tap('Marinated olives');
    await till.openCheckout(till.desk());
    return arrive;
  }

  it.each(Object.entries(ROADS))('is saved over before %s', async (_, take) => {
    const till = await withSavedOrder();
    await (await checkOutPastLateSave(till))();
    await take(till);
    expect(await till.orders()).toEqual(ALL_THREE);
  });

  it('is saved over before a link is made, too', async () => {
    const till = await withSavedOrder();
    await (await checkOutPastLateSave(till))();
    await till.prepareLinkSnapshot(till.desk());
    expect(await till.saved()).toMatchObject([{ total_amount: 2150 }]);
  });

  it('is not charged when it comes at the last moment, and the next try charges the right total', async () => {
    const till = await withSavedOrder();
    justBeforeTheCharge(till, await checkOutPastLateSave(till));
    await expect(ROADS.card(till)).rejects.toThrow('The total of this order has changed');
    till.device.endFaults();
    await ROADS.card(till);
    expect(await till.orders()).toEqual(ALL_THREE);
  });
});

it('a card that was charged counts though another till has just sent the order off to be paid later', async () => {
  const till = await withSavedOrder();
  await till.openCheckout(till.desk());
  const { client } = till.restaurant.anotherDevice();
  const staffId = till.device.register.staffId;
  justBeforeTheCharge(till, async () => {
    await till.lapseLease();
    const ofTab = { p_tab_id: till.tab.id };
    await client.rpc('claim_pos_tab_edit', ofTab);
    await client.rpc('submit_pos_pay_later', { ...ofTab, p_staff_id: staffId, p_is_test: false });
  });
  await ROADS.card(till);
  const paid = 'select payment_status from orders where restaurant_id = $1';
  expect(await till.restaurant.sql.value(paid, [till.restaurant.restaurantId])).toBe('payment_confirmed');
});

it('says so when cash is taken again with a tip, and the first try had been recorded without it', async () => {
  const till = await withSavedOrder();
  await till.openCheckout(till.desk());
  till.device.loseNextAnswer('complete_pos');
  await expect(ROADS.cash(till)).rejects.toThrow();
  await till.completePayment(till.desk(), cashTender(5000, 200));
  expect(till.told()).toContain('recorded at £8.50, not £10.50');
});

it.each(['card', 'cash', 'pay later'] as const)(
  '%s takes no total but the one on the screen',
  async (road) => {
    const till = await withSavedOrder();
    await till.openCheckout(till.desk());
    justBeforeTheCharge(till, () =>
      till.restaurant.sql('update tabs set total_amount = 1150 where id = $1', [till.tab.id]),
    );
    await ROADS[road](till).catch(() => undefined);
    expect(await till.orders()).toEqual([]);
  },
);

it('closes a checkout whose order another till has sent to a farther address', async () => {
  const till = await withSavedOrder();
  const { desk, device, restaurant, tab } = till;
  await till.convertOrder(desk(), 'delivery', { ...DELIVERY, deliveryFeeMinor: 250 });
  await till.openCheckout(desk());
  await till.lapseLease();
  const p_details = { ...DELIVERY, address: '9 Far Lane', deliveryFeeMinor: 400 };
  await restaurant.rpc('update_pos_delivery_details', { p_tab_id: tab.id, p_details });
  device.setAppState('background');
  device.setAppState('active');
  await vi.waitUntil(() => till.told().includes('This order has changed'), 15_000);
  expect(shownOrder(till)).toEqual({ total: 1250, isCheckingOut: false });
});

it('opens no checkout for an order that was paid unheard', async () => {
  const till = await withSavedOrder();
  till.device.loseNextAnswer('complete_pos');
  await expect(ROADS.card(till)).rejects.toThrow();
  await till.openCheckout(till.desk());
  expect(shownOrder(till)).toEqual({ total: 0, isCheckingOut: false });
});

it('charges a scheduled ticket whose timer runs out during its checkout, though another device fires it', async () => {
  const till = await withSavedOrder();
  const { desk, state, restaurant, device, tab } = till;
  await till.fireTicket(desk(), LATER);
  await till.openTicket(tab);
  await till.openCheckout(desk());
  await restaurant.sql('select private.fire_ticket(tabs) from tabs where id = $1', [tab.id]);
  device.setAppState('background');
  device.setAppState('active');
  await vi.waitUntil(() => state().lease.state === 'taken', 15_000);
  expect(shownOrder(till)).toEqual({ total: 850, isCheckingOut: true });
  await ROADS.card(till);
  expect(
    await restaurant.sql('select amount from payment_transactions where restaurant_id = $1', [
      restaurant.restaurantId,
    ]),
  ).toEqual([{ amount: 850 }]);
});

it.each([true, false])(
  'a given-up link reopens with the dish that another device added (left: %s)',
  async (andLeave) => {
    const till = await withSavedOrder();
    const { desks, desk, tab } = till;
    const link = { tab, totalAmountMinor: 850, checkoutDraft: await till.getPosTabDraft(tab.id) };
    desk().end();
    await till.addAtTheBar({ andLeave });
    await till.resumeCheckout(desks, link as PendingLinkPayment);
    expect(shownOrder(till)).toEqual({ total: 1750, isCheckingOut: andLeave });
    if (!andLeave) return;
    await ROADS.card(till);
    expect(await till.orders()).toEqual([{ total: 1750, dishes: ['Calamari', 'Burrata'] }]);
  },
);

describe.each([NOW, LATER])('a fire for $scheduledFor', (options) => {
  it.each([
    { dish: 'no dish', told: 'Ticket confirmed' },
    { dish: 'a dish', told: 'Burrata not added' },
  ])(
    'whose answer was lost is heard of at the next try, after which $dish was added',
    async ({ dish, told }) => {
      const till = await withSavedOrder();
      till.device.loseNextAnswer('schedule_pos_ticket_fire');
      await till.fireTicket(till.desk(), options);
      if (dish === 'a dish') await till.tap('Burrata');
      await till.fireTicket(till.desk(), options);
      expect(till.told()).toContain(told);
      expect(till.told()).not.toContain('Sent to the kitchen');
      expect(shownOrder(till).total).toBe(0);
    },
  );
});

it('leaves an order whose void went unanswered, and calls neither that nor an earlier try failed', async () => {
  const till = await withSavedOrder();
  till.device.delayNextRequest('void_pos_draft_tab');
  await till.voidCurrentTab(till.desk(), 'other');
  expect(till.told()).toContain('Could not void tab');
  till.device.loseNextAnswer('void_pos_draft_tab');
  await till.voidCurrentTab(till.desk(), 'other');
  expect(shownOrder(till).total).toBe(0);
  expect(till.told().trim()).toBe('');
});

it('does not call new delivery details lost that were saved', async () => {
  const till = await withSavedOrder();
  await till.convertOrder(till.desk(), 'delivery', { ...DELIVERY, deliveryFeeMinor: 250 });
  till.device.loseNextAnswer('update_pos_delivery_details');
  await till.editDelivery(till.desk(), { ...DELIVERY, address: '2 Mill Lane', deliveryFeeMinor: 350 });
  await till.expectSaved(1200);
});

/** A campaign ends, and the back office brings in a service charge of £3. */
function changePrices({ desks }: Counter) {
  const service_charge_pos = { type: 'amount', rate: 0, amount: 300 } as const;
  desks.surround({ campaigns: [] });
  desks.menu.patch((menu) => ({ ...menu, restaurant: { ...menu.restaurant, service_charge_pos } }));
}

describe('prices that have changed since', () => {
  async function withFiveOff() {
    const till = await withSavedOrder();
    till.desk().update({
      now: new Date('2026-06-12T12:00Z'),
      campaigns: [campaignOf('five', { rewardType: 'fixed', rewardValue: 5 })],
    });
    return till;
  }

  it('leave a checkout as it was opened', async () => {
    const till = await withFiveOff();
    await till.openCheckout(till.desk());
    changePrices(till);
    await ROADS.card(till);
    expect(await till.orders()).toMatchObject([{ total: 350 }]);
  });

  it('leave what a link asked for, once staff change its method, though a slow answer comes last', async () => {
    const till = await withFiveOff();
    const { desks, desk, tab, device } = till;
    await till.openCheckout(desk());
    desk().end();
    changePrices(till);
    const read = device.holdNextRequest('get_pos_tab_draft');
    const resumed = till.resumeCheckout(desks, { tab } as PendingLinkPayment);
    await read.held;
    setTimeout(read.release, 1_500);
    await resumed;
    expect(shownOrder(till)).toEqual({ total: 350, isCheckingOut: true });
  });

  it.each(['closed', 'voided'])('let a scheduled ticket be %s at its stored price', async (status) => {
    const till = await withFiveOff();
    const { desk } = till;
    await till.fireTicket(desk(), LATER);
    changePrices(till);
    await till.openTicket(till.tab);
    expect(shownOrder(till).total).toBe(350);
    if (status === 'voided') await till.voidCurrentTab(desk(), 'other');
    else await till.openCheckout(desk()).then(() => ROADS.card(till));
    expect(await till.saved()).toEqual([{ status, total_amount: 350 }]);
  });
});

it('a ticket whose table has moved is renamed on the screen', async () => {
  const { desks, state, tab, restaurant } = await withSavedOrder();
  const stop = desks.carousel.watch(tab, []);
  for (const table of ['T4', 'T5']) {
    const move = `update tabs set fulfillment_type = 'dine_in', display_name = $2 where id = $1`;
    await restaurant.sql(move, [tab.id, table]);
    await vi.waitFor(() => expect(state().order.tab?.displayName).toBe(table), 15_000);
  }
  stop();
});
