/*
 * Rings the simulated phone line and follows the caller's card through queueing, dismissal,
 * booking, pickup, lost connections and locking. `ringPhone` gives a locator for the card, and the
 * tests keep using that one locator while the caller behind it changes. The order of the calls
 * matters, because a second call waits until the first is dealt with. Results are read from the
 * screen, and for the booking also from the database.
 */
import { callerCard, expectUnfolded, modalButton, ringPhone } from '@e2e/support/delivery';
import { centreOf, swipe } from '@e2e/support/fingers';
import { orderPanel } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';

test('calls wait their turn: a withheld one is dismissed and the next books a table', async ({
  till: { page, goTo, pressBack },
  restaurant,
}) => {
  await goTo('Expedite');
  const card = await ringPhone(page);
  // The second call comes while the first is still on the card, which must go on showing the
  // withheld number.
  await ringPhone(page, '07400 123400');
  await expect(card).toContainText('Unknown caller');

  const ring = card.locator('circle').first();
  // The ring is animated, so its opacity is read once and then has to become something else.
  const opacity = await ring.getAttribute('stroke-opacity');
  await expect.poll(() => ring.getAttribute('stroke-opacity')).not.toBe(opacity);
  // The swipe would carry the card far past the right edge. It has to come to rest inside the
  // screen, 16 pixels from that edge, and so must not be lost or dismissed.
  await swipe(page, await centreOf(card.getByRole('heading')), { x: 2000, y: -100 });
  const rightEdge = () => card.boundingBox().then((box) => box!.x + box!.width);
  await expect.poll(rightEdge).toBe(page.viewportSize()!.width - 16);
  await card.getByRole('button', { name: 'Dismiss' }).tap();

  await expect(card).toContainText('Amelia Clarke');
  await expectUnfolded(card);
  await card.getByRole('button', { name: 'New reservation' }).tap();
  await modalButton(page, 'Select date').tap();
  // Seeing a later time first proves that the list has loaded; without that, the absence of 12:15
  // would mean nothing.
  await expect(modalButton(page, '12:45')).toBeVisible();
  // It has passed.
  await expect(modalButton(page, '12:15')).toHaveCount(0);
  for (const step of ['15:00', 'Look up customer', 'Save reservation']) await modalButton(page, step).tap();
  await expect(page.getByText('Reservation saved')).toBeVisible();
  // The number was rung as 07400 and is stored with +44. The date is fixed and must agree with the
  // day on the journey's clock. A count of exactly 1 also rules out a booking saved twice.
  const booked = `select count(*)::int from restaurant_reservations
    where restaurant_id = $1 and guest_phone = '+447400123400' and date = '2026-06-12' and time = '15:00'`;
  await expect.poll(() => restaurant.sql.value(booked, [restaurant.restaurantId])).toBe(1);
  await expect(card).toBeHidden();

  await expect(await ringPhone(page)).toBeVisible();
  await pressBack();
  await expect(card).toBeHidden();

  // The offers for new customers hold for them, too.
  await ringPhone(page, '07700 900999');
  await card.getByRole('button', { name: 'Pickup' }).tap();
  await modalButton(page, 'Open pickup tab').tap();
  await expect(orderPanel(page).getByText('New customer')).toBeVisible();
});

test('a call while offline is looked up again, and a lock leaves nothing of it', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const { name, phone } = restaurant.seeded.delivery.regular;
  // With its menu there.
  await expect(orderPanel(page).getByText('No active tab')).toBeVisible();
  await till.goOffline();
  const card = await ringPhone(page, phone);
  // The failure's notice can be closed or replaced, so the card offers the retry too.
  await expect(card.getByRole('button', { name: 'Retry customer lookup' })).toBeVisible();
  // A lookup that failed says nothing about whether the customer exists, so the card must not
  // claim that there is none.
  await expect(card).not.toContainText('No customer found');
  await till.goOnline();
  await card.getByRole('button', { name: 'Retry customer lookup' }).tap();
  await expect(card).toContainText(name);
  await expectUnfolded(card);
  await card.getByRole('button', { name: 'Pickup' }).tap();
  await modalButton(page, 'Open pickup tab').tap();
  await expect(orderPanel(page).getByText(phone)).toBeVisible();

  const unplug = () => page.evaluate(() => korvelSimulator.phoneLine.unplug());
  const notice = page.getByText('CID Easy was disconnected.');
  await unplug();
  await expect(notice).toBeVisible();
  await page.getByRole('button', { name: /^Dismiss/ }).tap();
  await expect(notice).toBeHidden();
  // The first notice was dismissed by hand. This time nobody touches it, and it must be gone once
  // the line is plugged in again and a call comes through.
  await unplug();
  await page.evaluate(() => korvelSimulator.phoneLine.plugIn());
  await expect(await ringPhone(page, phone)).toBeVisible();
  await expect(notice).toBeHidden();

  // The lock comes while a reservation is being made for the caller, so there is both a card and
  // an open form to clear away.
  await card.getByRole('button', { name: 'New reservation' }).tap();
  await expect(modalButton(page, 'Select date')).toBeVisible();
  // Leaving the app locks the till.
  await till.sendToBackground();
  await till.bringToForeground();
  await till.unlock();
  await expect(callerCard(page)).toBeHidden();
  await till.goTo('Settings');
  await page.getByRole('button', { name: 'Simulate with customer' }).tap();
  // The parts of the card stand in separate elements with no space between them, so their texts
  // run together here.
  await expect(card).toContainText(`Simulated call${phone}${name}`);
});
