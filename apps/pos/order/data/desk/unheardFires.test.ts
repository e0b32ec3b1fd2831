import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';
import { NOW, withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';

it.each([
  { fire: 'had arrived', told: 'Takeaway #1 is in the kitchen' },
  { fire: 'arrives', told: 'Takeaway #1 is in the kitchen' },
  { fire: 'had arrived', isTimed: true, told: 'Takeaway #1 is scheduled to fire' },
  // The restarted till claims the order anew, which elsewhere calls the fire off.
  { fire: 'arrives', isRestarted: true, send: withoutAdditions, told: 'Takeaway #1 is in the kitchen' },
  { fire: 'arrives', isKilledLater: true, told: 'Takeaway #1 is in the kitchen' },
  // The next order's neighbours are watched, too.
  { fire: 'arrives', isSeenClosed: true, told: 'Takeaway #1 is in the kitchen' },
])('says so when an unanswered fire $fire after staff have gone on to another order', async (row) => {
  const till = await withSavedOrder();
  const { device, restaurant } = till;
  let { desk, noticeStore, createOrder } = till;
  let arrive = async () => {};
  const passOn = row.send ?? device.fetch;
  device.fetch = async (url, init) => {
    if (!url.includes('schedule_pos_ticket_fire')) return passOn(url, init);
    const send = () => passOn(url, { ...init, signal: null });
    if (row.fire === 'arrives') arrive = async () => void (await send());
    else await send();
    return row.isRestarted ? new Promise(() => {}) : Response.error();
  };
  const fired = till.fireTicket(desk, { ...NOW, scheduledFor: row.isTimed ? '2999-01-01T00:00:00Z' : null });
  if (row.isRestarted) {
    await vi.waitUntil(() => [...device.keyValue.values()].join().includes('"isUnconfirmed":true'));
    device.kill();
    const app = await openDesk(device, restaurant);
    ({ desk, noticeStore, createOrder } = app);
  } else await fired;
  await createOrder(desk, 'to_go');
  await pause(100);
  if (row.isKilledLater) device.kill();
  await arrive();
  if (row.isSeenClosed) till.retireTabDraft(till.tab.id);
  if (row.isKilledLater) ({ noticeStore } = await openDesk(device, restaurant));
  device.setAppState('background');
  device.setAppState('active');
  await expect.poll(() => JSON.stringify(noticeStore.get()), { timeout: 4_000 }).toContain(row.told);
});

it('says so after a restart, too, when one arrived once the till had found the order still open', async () => {
  const { desk, device, restaurant, tap, delayNext, fireTicket, expectSaved } = await withSavedOrder();
  const arrive = delayNext('schedule_pos_ticket_fire');
  await fireTicket(desk, NOW);
  await vi.waitUntil(() => desk.state.get().unconfirmedTabId === null);
  const passOn = device.fetch;
  device.fetch = (url, init) =>
    url.includes('claim_pos_tab_edit') ? new Promise(() => {}) : passOn(url, init);
  device.setAppState('background');
  device.setAppState('active');
  // It waits for the lease, and is for the same guest.
  void tap('Burrata');
  await pause(100);
  device.kill();
  device.fetch = passOn;
  await arrive();
  const { noticeStore } = await openDesk(device, restaurant);
  const titles = () => noticeStore.get().map(({ title }) => title);
  await expect.poll(titles).toEqual(['Order went through', 'Burrata was not added']);
  await expectSaved(850);
});

it('tells only once of an order that is fired again after a restart', async () => {
  const { desk, device, restaurant, delayNext, fireTicket } = await withSavedOrder();
  delayNext('schedule_pos_ticket_fire');
  void fireTicket(desk, NOW);
  await vi.waitUntil(() => [...device.keyValue.values()].join().includes('"isUnconfirmed":true'));
  device.kill();
  const app = await openDesk(device, restaurant);
  await app.whenEditable();
  await app.fireTicket(app.desk, NOW);
  device.setAppState('background');
  device.setAppState('active');
  await pause(500);
  expect(app.noticeStore.get()).toMatchObject([{ title: 'Ticket fired' }]);
});

it('tells only once of one that staff first hear of after a lock', async () => {
  const { desk, device, stop, unlockAgain, fireTicket, noticeStore } = await withSavedOrder();
  device.answersToLose.push('schedule_pos_ticket_fire');
  await fireTicket(desk, NOW);
  stop();
  device.answersToLose.push('/rest/v1/tabs?');
  const passOn = device.fetch;
  device.fetch = (url, init) => pause(url.includes('active_day') ? 400 : 0).then(() => passOn(url, init));
  await unlockAgain();
  await pause(100);
  device.setAppState('background');
  device.setAppState('active');
  await pause(500);
  expect(noticeStore.get()).toMatchObject([{ title: 'Ticket confirmed' }]);
});

it('says nothing of a payment that went unanswered, which has notices of its own', async () => {
  const { desk, device, restaurant, tab, delayNext, openCheckout, completePayment, createOrder, told } =
    await withSavedOrder();
  await openCheckout(desk);
  delayNext('complete_pos');
  const card = { method: 'card', cashReceivedAmountMinor: 0, tipAmountMinor: 0 } as const;
  await expect(completePayment(desk, card)).rejects.toThrow();
  desk.update({ checkoutQuote: null });
  await createOrder(desk, 'to_go');
  await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [tab.id]);
  device.setAppState('background');
  device.setAppState('active');
  await pause(500);
  expect(told()).not.toContain('Order went through');
});
