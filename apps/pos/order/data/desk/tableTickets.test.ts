import { createRestaurant } from '@backend/testing/createRestaurant';
import { seatTable } from '@backend/testing/seatedTables';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { loadPayments, PATIENTLY, printingTill } from '@/payments/testing/printingTill';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';
import { NOW } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';

const loadMore = async () => ({
  ...(await loadPayments()),
  ...(await import('@/kitchen/data/fires/ticketFireScheduler')),
  ...(await import('@/tables/data/bill/tableCheckout')),
});

/** Table T4 has had Soup, for £6.50, and its second ticket is open on the desk, still empty. */
async function atTheTable() {
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'] });
  const { restaurantId } = restaurant;
  const till = await printingTill(restaurant);
  const app = await openDesk(till.device, restaurant, loadMore);
  await till.switchOn(app);
  const table = await seatTable(restaurant, till.device.register, 'T4');
  await table.addFired();
  const tab = await app.getPosTab(await table.addDraft([]));
  await app.openHandedDraft(app.desk, tab);
  await app.whenEditable();

  async function openBill({ id } = table) {
    const paid = { ...app.desk.till, restaurantId, sessionId: id, tableName: 'T4' };
    return (await app.loadTableCheckout(paid, new AbortController().signal)).tab.totalAmount;
  }
  const moveParty = () =>
    restaurant.rpc('move_pos_table_session', {
      ...table.at,
      p_table_id: restaurant.seeded.floor.tableIds.T5,
    });
  return { ...till, app, restaurant, restaurantId, tab, openBill, moveParty };
}

describe('the bill of a table', () => {
  it.each(['left', 'locked'])('stays shut over a dish that was unsaved as the screen was %s', async (how) => {
    const { app, device, restaurant, openBill } = await atTheTable();
    device.online.set(false);
    await app.tap('Calamari');
    await expect(app.desk.flushTabDraft()).rejects.toThrow();
    if (how === 'left') app.desk.update({ isActive: false });
    else app.stop();
    device.online.set(true);
    await expect(openBill()).rejects.toThrow('T4 #2 has changes that are not saved');
    const neighbour = await seatTable(restaurant, device.register, 'T1');
    await neighbour.addDraft();
    expect(await openBill(neighbour)).toBe(650);

    if (how === 'left') app.desk.update({ isActive: true });
    else await app.unlockAgain();
    await vi.waitFor(async () => expect(await openBill()).toBe(1500), PATIENTLY);
  });

  it.each(['on its way', 'unanswered'])('holds a dish whose save is %s', async (save) => {
    const { app, device, openBill } = await atTheTable();
    await app.desk.flushTabDraft();
    if (save === 'unanswered') device.answersToLose.push('save_pos_tab_draft');
    await app.tap('Calamari');
    app.desk.update({ isActive: false });
    expect(await openBill()).toBe(1500);
  });
});

describe('the paper of a party that has moved names its new table alone', () => {
  it('when its link is paid', async () => {
    const { app, restaurant, restaurantId, tab, moveParty, settled, textOf } = await atTheTable();
    await app.tap('Calamari');
    await app.startLinkPayment({
      tab,
      restaurantId,
      staffName: 'Maya Patel',
      taxLabel: 'VAT',
      totalAmountMinor: 850,
      delivery: 'sms',
      phone: '+44 7700 900123',
      printSnapshot: await app.prepareLinkSnapshot(app.desk),
    });
    await vi.waitUntil(() => app.pendingLinks.get().sessions[0]?.state.get().sent, PATIENTLY);
    await moveParty();
    await restaurant.control('pay-link');
    await settled(app);
    expect(textOf('ticket')?.match(/\bT\d\b/g)).toEqual(['T5']);
  });

  it('when its timer runs out', async () => {
    const { app, restaurant, restaurantId, moveParty, textOf } = await atTheTable();
    await app.tap('Calamari');
    const scheduledFor = new Date(Date.parse((await restaurant.advanceClock(0)).now) + 300_000).toISOString();
    await app.fireTicket(app.desk, { ...NOW, print: true, scheduledFor });
    await moveParty();
    await restaurant.advanceClock(300_000);
    onTestFinished(app.startTicketFireScheduler(restaurantId, new Map()));
    await vi.waitUntil(() => textOf('ticket'), PATIENTLY);
    expect(textOf('ticket')?.match(/\bT\d\b/g)).toEqual(['T5', 'T5']);
  });
});

describe('a fired ticket whose payment is open', () => {
  async function collecting() {
    const till = await atTheTable();
    const { app, device, restaurant, restaurantId, tab } = till;
    await app.tap('Calamari');
    await app.fireTicket(app.desk, NOW);
    const orderId = await restaurant.sql.value<string>('select id from orders where pos_tab_id = $1', [
      tab.id,
    ]);
    const unpaid = await app.loadUnpaidCheckout(app.desk.till, { orderId }, new AbortController().signal);
    const unfiring = {
      p_restaurant_id: restaurantId,
      p_order_id: orderId,
      p_staff_id: device.register.staffId,
    };
    return {
      ...till,
      orderId,
      unfire: () => restaurant.rpc('unfire_pos_ticket', unfiring),
      pay: () => app.collectUnpaidOrder(app.desk.till, unpaid, app.CARD_TENDER),
    };
  }

  it('is not charged once it has been unfired', async () => {
    const { unfire, pay } = await collecting();
    await unfire();
    await expect(pay()).rejects.toThrow('no longer in the kitchen');
  });

  it('gets a new kitchen ticket when it is unfired at the last moment', async () => {
    const { app, device, unfire, pay, settled } = await collecting();
    device.fetch = async (url, init) => {
      if (url.includes('complete_pos')) await unfire();
      return fetch(url, init);
    };
    await pay();
    expect(await settled(app)).toEqual(['receipt', 'ticket']);
  });

  it('is not charged at a new total, even by a backend without the optional additions', async () => {
    const { device, restaurant, orderId, pay } = await collecting();
    device.fetch = withoutAdditions;
    await restaurant.sql('update orders set customer_total_amount = 450 where id = $1', [orderId]);
    await expect(pay()).rejects.toThrow('total of this order has changed');
  });
});
