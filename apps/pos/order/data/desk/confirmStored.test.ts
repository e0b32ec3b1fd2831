import { describe, expect, it, vi } from 'vitest';
import { CARD_TENDER, cashTender } from '@/payments/data/posPayments';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';
import { NOW, withSavedOrder } from '../../testing/atTheCounter';
import { campaignOf } from '../../testing/campaignOf';
import { openDesk } from '../../testing/openDesk';

type Counter = Awaited<ReturnType<typeof withSavedOrder>>;

const LATER = { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' };
const DELIVERY = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane', instructions: '' };
const CHARGES = /complete_pos|submit_pos_pay_later|schedule_pos_ticket_fire/;

const ROADS = {
  card: (till: Counter) => till.completePayment(till.desk, CARD_TENDER),
  cash: (till: Counter) => till.completePayment(till.desk, cashTender(5000, 0)),
  'pay later': (till: Counter) => till.payLater(till.desk),
  fire: (till: Counter) => till.fireTicket(till.desk, NOW),
};

/** From now on the backend takes every request as it comes. */
function ignoreHeaders({ device }: Counter) {
  device.fetch = (url, init) => {
    const headers = new Headers(init?.headers);
    headers.delete('x-pos-write');
    headers.delete('x-pos-shown-total');
    return fetch(url, { ...init, headers });
  };
}

function justBeforeTheCharge({ device }: Counter, happen: () => Promise<unknown>) {
  const passOn = device.fetch;
  device.fetch = async (url, init) => {
    if (CHARGES.test(url)) await happen();
    return passOn(url, init);
  };
}

const shownOrder = ({ desk }: Counter) => {
  const { priced, checkoutQuote } = desk.state.get();
  return { total: priced.totalAmountMinor, isCheckingOut: checkoutQuote !== null };
};

describe('a save that arrives after a newer one', () => {
  const ALL_THREE = [{ total: 2150, dishes: ['Calamari', 'Burrata', 'Marinated olives'] }];

  async function checkOutPastLateSave(till: Counter) {
    const arrive = till.delayNext('save_pos_tab_draft');
    await till.tap('Burrata');
    await expect(till.desk.flushTabDraft()).rejects.toThrow();
    await till.tap('Marinated olives');
    await till.openCheckout(till.desk);
    return arrive;
  }

  it.each(Object.entries(ROADS))('changes nothing, even at the last moment before %s', async (_, take) => {
    const till = await withSavedOrder();
    justBeforeTheCharge(till, await checkOutPastLateSave(till));
    await take(till);
    expect(await till.orders()).toEqual(ALL_THREE);
  });

  it.each(Object.entries(ROADS))('is saved over before %s, where the backend applies it', async (_, take) => {
    const till = await withSavedOrder();
    ignoreHeaders(till);
    await (await checkOutPastLateSave(till))();
    await take(till);
    expect(await till.orders()).toEqual(ALL_THREE);
  });

  it('is saved over before a link is made, too', async () => {
    const till = await withSavedOrder();
    ignoreHeaders(till);
    await (await checkOutPastLateSave(till))();
    await till.prepareLinkSnapshot(till.desk);
    expect(await till.saved()).toMatchObject([{ total_amount: 2150 }]);
  });

  it.each([
    ['card', 'recorded at £17.50, not £21.50'],
    ['fire', 'was sent without its last changes'],
  ] as const)(
    'is reported where the backend applies it at the last moment before %s',
    async (road, words) => {
      const till = await withSavedOrder();
      ignoreHeaders(till);
      justBeforeTheCharge(till, await checkOutPastLateSave(till));
      await ROADS[road](till);
      await vi.waitFor(() => expect(till.told()).toContain(words));
    },
  );

  it('does not undo what another device has added since', async () => {
    const till = await withSavedOrder();
    const arrive = till.delayNext('save_pos_tab_draft');
    await till.tap('Marinated olives');
    await expect(till.desk.flushTabDraft()).rejects.toThrow();
    till.device.kill();
    await till.addAtTheBar({ andLeave: true });
    await arrive();
    expect(await till.saved()).toMatchObject([{ total_amount: 1750 }]);
  });
});

it('charges two of a dish where the backend keeps only the fields of a line that it knows', async () => {
  const till = await withSavedOrder();
  till.device.fetch = withoutAdditions;
  await till.tap('Calamari');
  await ROADS.card(till);
  expect(await till.orders()).toEqual([{ total: 1700, dishes: ['Calamari'] }]);
});

it.each(['card', 'fire'] as const)('a late %s does not take a dish that was added after it', async (road) => {
  const till = await withSavedOrder();
  const arrive = till.delayNext(road === 'card' ? 'complete_pos' : 'schedule_pos');
  await ROADS[road](till).catch(() => undefined);
  await vi.waitUntil(() => till.editOrder(till.desk, { note: 'No lemon' }));
  await till.desk.flushTabDraft();
  await arrive();
  expect(await till.orders()).toEqual([]);
});

it.each([
  { instead: 'pay later', choose: ROADS['pay later'] },
  { instead: 'pay later', restarts: true, choose: ROADS['pay later'] },
  { instead: 'fire', choose: ROADS.fire },
  { instead: 'fire', restarts: true, choose: ROADS.fire },
  {
    instead: 'a link',
    choose: ({ tab, createPosQrPaymentLink }: Counter) => createPosQrPaymentLink(tab.id, false),
  },
])(
  'late cash does not settle an order that staff have since chosen $instead for (restarts: $restarts)',
  async ({ instead, restarts, choose }) => {
    const till = await withSavedOrder();
    await till.openCheckout(till.desk);
    const arrive = till.delayNext('complete_pos');
    await expect(ROADS.cash(till)).rejects.toThrow();
    const after = restarts ? { ...till, ...(await openDesk(till.device, till.restaurant)) } : till;
    await after.whenEditable();
    await choose(after);
    await arrive();
    const { sql, restaurantId } = till.restaurant;
    expect(await till.orders()).toHaveLength(instead === 'a link' ? 0 : 1);
    expect(
      await sql('select provider from payment_transactions where restaurant_id = $1', [restaurantId]),
    ).toEqual([]);
  },
);

it('a card that was charged counts though another till has just sent the order off to be paid later', async () => {
  const till = await withSavedOrder();
  await till.openCheckout(till.desk);
  const { client } = till.restaurant.anotherDevice();
  const staffId = till.device.register.staffId;
  justBeforeTheCharge(till, async () => {
    await till.lapseLease();
    const ofTab = { p_tab_id: till.tab.id };
    await client.rpc('claim_pos_tab_edit', ofTab).setHeader('x-pos-write', 'bar:1');
    await client.rpc('submit_pos_pay_later', { ...ofTab, p_staff_id: staffId, p_is_test: false });
  });
  await ROADS.card(till);
  const paid = 'select payment_status from orders where restaurant_id = $1';
  expect(await till.restaurant.sql.value(paid, [till.restaurant.restaurantId])).toBe('payment_confirmed');
});

it('says so when cash is taken again with a tip, and the first try had been recorded without it', async () => {
  const till = await withSavedOrder();
  await till.openCheckout(till.desk);
  till.device.answersToLose.push('complete_pos');
  await expect(ROADS.cash(till)).rejects.toThrow();
  await till.completePayment(till.desk, cashTender(5000, 200));
  expect(till.told()).toContain('recorded at £8.50, not £10.50');
});

it('a late void does not take an order that staff have gone on with', async () => {
  const till = await withSavedOrder();
  const arrive = till.delayNext('void_pos_draft_tab');
  await till.voidCurrentTab(till.desk, 'other');
  await till.tap('Burrata');
  await till.openCheckout(till.desk);
  await arrive();
  await ROADS.card(till);
  expect(await till.orders()).toEqual([{ total: 1750, dishes: ['Calamari', 'Burrata'] }]);
});

it.each(Object.entries(ROADS))('%s takes no total but the one on the screen', async (_, take) => {
  const till = await withSavedOrder();
  await till.openCheckout(till.desk);
  justBeforeTheCharge(till, () =>
    till.restaurant.sql('update tabs set total_amount = 1150 where id = $1', [till.tab.id]),
  );
  await take(till).catch(() => undefined);
  expect(await till.orders()).toEqual([]);
});

it('shows what another device added unnoticed, in place of opening the checkout', async () => {
  const till = await withSavedOrder();
  await till.addAtTheBar({ andLeave: true });
  await till.openCheckout(till.desk);
  expect(shownOrder(till)).toEqual({ total: 1750, isCheckingOut: false });
  expect(till.told()).toContain('changed elsewhere');
});

it('opens no checkout for an order that was paid unheard', async () => {
  const till = await withSavedOrder();
  till.device.answersToLose.push('complete_pos');
  await expect(ROADS.card(till)).rejects.toThrow();
  await till.openCheckout(till.desk);
  expect(shownOrder(till)).toEqual({ total: 0, isCheckingOut: false });
});

it('stops a checkout whose tab another device has taken', async () => {
  const till = await withSavedOrder();
  await till.openCheckout(till.desk);
  till.device.setAppState('background');
  await till.addAtTheBar({ andLeave: false });
  till.device.setAppState('active');
  await vi.waitFor(() => expect(shownOrder(till).isCheckingOut).toBe(false));
});

it('charges a scheduled ticket whose timer runs out during its checkout, though another device fires it', async () => {
  const till = await withSavedOrder();
  const { desk, restaurant, device, tab } = till;
  await till.fireTicket(desk, LATER);
  await till.openHandedDraft(desk, tab);
  await till.openCheckout(desk);
  await restaurant.sql('select private.fire_ticket(tabs) from tabs where id = $1', [tab.id]);
  device.setAppState('background');
  device.setAppState('active');
  await vi.waitUntil(() => desk.state.get().lease.state === 'locked', 15_000);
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
    const { desk, tab } = till;
    const link = { tab, totalAmountMinor: 850, checkoutDraft: await till.getPosTabDraft(tab.id) };
    desk.clearOrder();
    await till.addAtTheBar({ andLeave });
    await till.resumeCheckout(desk, link as PendingLinkPayment);
    expect(shownOrder(till)).toEqual({ total: 1750, isCheckingOut: andLeave });
    expect(till.told()).toContain('Order changed');
    if (!andLeave) return;
    await ROADS.card(till);
    expect(await till.orders()).toEqual([{ total: 1750, dishes: ['Calamari', 'Burrata'] }]);
  },
);

it.each(['goes unanswered', 'is interrupted by a lock'])(
  'an order whose link was given up is named to staff who have the next one before them if its claim %s',
  async (mishap) => {
    const till = await withSavedOrder();
    const { desk, device, tab, createOrder, whenEditable } = till;
    await createOrder(desk, 'to_go');
    await whenEditable();
    if (mishap === 'goes unanswered') device.answersToLose.push('claim_pos_tab_edit');
    const resuming = till.resumeCheckout(desk, { tab, totalAmountMinor: 850 } as PendingLinkPayment);
    if (mishap !== 'goes unanswered') till.stop();
    await resuming;
    if (mishap === 'goes unanswered') await whenEditable();
    expect(till.told()).toContain('Open Takeaway #1 to take its payment.');
    if (mishap !== 'goes unanswered') return;
    await till.tap('Burrata');
    expect(desk.state.get().order.lines).toEqual([]);
  },
);

describe.each([NOW, LATER])('a fire for $scheduledFor', (options) => {
  it('takes no more dishes once its answer is lost, and says so', async () => {
    const till = await withSavedOrder();
    till.device.answersToLose.push('schedule_pos_ticket_fire');
    await till.fireTicket(till.desk, options);
    await till.tap('Burrata');
    expect(till.told()).toContain('Burrata was not added');
    expect(shownOrder(till).total).toBe(850);
    await till.fireTicket(till.desk, options);
    expect(till.told()).toMatch(/Ticket (fired|scheduled)/);
  });

  it('that arrives just ahead of the next dish is not confirmed with that dish', async () => {
    const till = await withSavedOrder();
    const arrive = till.delayNext('schedule_pos_ticket_fire');
    await till.fireTicket(till.desk, options);
    await vi.waitUntil(() => till.editOrder(till.desk, {}));
    await arrive();
    await till.tap('Burrata');
    await till.fireTicket(till.desk, options);
    expect(till.told()).toContain('already been sent without the last changes');
    expect(shownOrder(till).total).toBe(850);
  });
});

it.each([
  { lookAgain: 'heard', lost: [] },
  { lookAgain: 'lost', lost: ['/tabs?select=*'] },
])('takes up a change of order type whose answer was lost (a look at it: $lookAgain)', async ({ lost }) => {
  const till = await withSavedOrder();
  await till.convertOrder(till.desk, 'delivery', { ...DELIVERY, deliveryFeeMinor: 250 });
  await till.expectSaved(1100);
  till.device.answersToLose.push('change_pos_tab_order_type', ...lost);
  const converting = till.convertOrder(till.desk, 'to_go');
  if (lost.length > 0) await expect(converting).rejects.toThrow();
  else await converting;
  await vi.waitUntil(() => till.desk.state.get().order.tab?.fulfillmentType === 'to_go', 15_000);
  await till.expectSaved(850);
});

it.each(['at once', 'after a lock'])(
  'fires an order %s without the delivery fee that it no longer has, though its payment went unanswered before',
  async (when) => {
    const till = await withSavedOrder();
    await till.convertOrder(till.desk, 'delivery', { ...DELIVERY, deliveryFeeMinor: 250 });
    await till.openCheckout(till.desk);
    till.delayNext('complete_pos');
    await expect(ROADS.card(till)).rejects.toThrow();
    till.desk.update({ checkoutQuote: null });
    await till.convertOrder(till.desk, 'to_go');
    if (when === 'after a lock') {
      till.stop();
      await till.unlockAgain().then(({ whenEditable }) => whenEditable());
    }
    await ROADS.fire(till);
    expect(await till.orders()).toMatchObject([{ total: 850 }]);
  },
);

it('leaves an order whose void went unanswered, and calls neither that nor an earlier try failed', async () => {
  const till = await withSavedOrder();
  till.delayNext('void_pos_draft_tab');
  await till.voidCurrentTab(till.desk, 'other');
  expect(till.told()).toContain('Could not void tab');
  till.device.answersToLose.push('void_pos_draft_tab');
  await till.voidCurrentTab(till.desk, 'other');
  expect(shownOrder(till).total).toBe(0);
  expect(till.told().trim()).toBe('');
});

it('does not call new delivery details lost that were saved', async () => {
  const till = await withSavedOrder();
  await till.convertOrder(till.desk, 'delivery', { ...DELIVERY, deliveryFeeMinor: 250 });
  till.device.answersToLose.push('update_pos_delivery_details');
  await till.editDelivery(till.desk, { ...DELIVERY, address: '2 Mill Lane', deliveryFeeMinor: 350 });
  await till.expectSaved(1200);
});

it('charges what the checkout opened with, though the service charge has changed since', async () => {
  const till = await withSavedOrder();
  const menu = till.desk.state.get().menu!;
  await till.openCheckout(till.desk);
  const service_charge_pos = { type: 'amount', rate: 0, amount: 300 } as const;
  till.desk.update({ menu: { ...menu, restaurant: { ...menu.restaurant, service_charge_pos } } });
  expect(shownOrder(till)).toEqual({ total: 850, isCheckingOut: true });
  await ROADS.card(till);
  expect(await till.orders()).toMatchObject([{ total: 850 }]);
  till.desk.clearOrder();
  await till.tap('Calamari');
  expect(shownOrder(till).total).toBe(1150);
});

describe('a campaign that has ended', () => {
  async function withFiveOff() {
    const till = await withSavedOrder();
    till.desk.update({
      now: new Date('2026-06-12T12:00Z'),
      campaigns: [campaignOf('five', { rewardType: 'fixed', rewardValue: 5 })],
    });
    return till;
  }

  it('still counts in a checkout that was open by then', async () => {
    const till = await withFiveOff();
    await till.openCheckout(till.desk);
    till.desk.update({ campaigns: [] });
    await ROADS.card(till);
    expect(await till.orders()).toMatchObject([{ total: 350 }]);
  });

  it('still counts for a link that a guest has, whichever till shows the order by now', async () => {
    const till = await withFiveOff();
    await till.expectSaved(350);
    await till.createPosQrPaymentLink(till.tab.id, false);
    till.desk.update({ campaigns: [] });
    await new Promise((resolve) => setTimeout(resolve, 600));
    expect(await till.saved()).toMatchObject([{ total_amount: 350 }]);
  });

  it.each(['closed', 'voided'])('lets a scheduled ticket be %s at its stored price', async (status) => {
    const till = await withFiveOff();
    const { desk } = till;
    await till.fireTicket(desk, LATER);
    desk.update({ campaigns: [] });
    await till.openHandedDraft(desk, till.tab);
    expect(shownOrder(till).total).toBe(350);
    if (status === 'voided') await till.voidCurrentTab(desk, 'other');
    else await till.openCheckout(desk).then(() => ROADS.card(till));
    expect(await till.saved()).toEqual([{ status, total_amount: 350 }]);
  });
});

describe('a ticket whose table has moved', () => {
  const moveTo = ({ restaurant, tab }: Counter, table: string) =>
    restaurant.sql(`update tabs set fulfillment_type = 'dine_in', display_name = $2 where id = $1`, [
      tab.id,
      table,
    ]);

  it('is renamed on the screen', async () => {
    const till = await withSavedOrder();
    const stop = till.desk.carousel.watch(till.tab, []);
    for (const table of ['T4', 'T5']) {
      await moveTo(till, table);
      await vi.waitFor(() => expect(till.desk.state.get().order.tab?.displayName).toBe(table), 15_000);
    }
    stop();
  });

  it('is printed under its new name, though the news never came', async () => {
    const till = await withSavedOrder();
    await moveTo(till, 'T4');
    await till.openCheckout(till.desk);
    await moveTo(till, 'T5');
    expect((await ROADS.card(till)).kitchenPrint?.checkout?.order.tabLabel).toBe('T5');
  });
});

it.each(['while that is out', 'once it is given up'])(
  'a service charge that is new since a link was sent is stored before a checkout asks for it, %s',
  async (when) => {
    const till = await withSavedOrder();
    const { desk, tab } = till;
    await till.createPosQrPaymentLink(tab.id, false);
    const menu = desk.state.get().menu!;
    const service_charge_pos = { type: 'amount', rate: 0, amount: 300 } as const;
    desk.update({ menu: { ...menu, restaurant: { ...menu.restaurant, service_charge_pos } } });
    if (when === 'while that is out') await till.openCheckout(desk);
    else {
      desk.clearOrder();
      await till.resumeCheckout(desk, { tab, totalAmountMinor: 850 } as PendingLinkPayment);
    }
    await till.completePayment(desk, CARD_TENDER);
    expect(await till.orders()).toMatchObject([{ total: 1150 }]);
  },
);
