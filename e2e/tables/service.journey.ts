/*
 * Takes a till through table service: seating, firing, moving, joining, voiding and answering
 * calls for staff. The tests go back and forth between the floor and the order screen, because a
 * change made on one has to show on the other. A ticket is known by its table and a number, such
 * as "T4 #1", so its title changes when it moves. Some tests end by asking the backend which
 * tables are still seated or how a session was closed.
 */
import { addItems, expectSavedTotals, fireOrder, orderLine, orderPanel, swipeTo } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { seatedTables, seatTable } from '@local-backend/testing/seatedTables';
import { expect } from '@playwright/test';
import { openService } from './servicePage';

test('a walk-in is seated, and a ticket is fired, unfired and voided', async ({ till, restaurant }) => {
  const { page } = till;
  const { button, tapTables, expectText, ticketHeader, chooseAction } = await openService(till, restaurant);
  await expectText('No table selected');
  await tapTables('T4');
  await button('New walk in').tap();
  await page.getByRole('button', { name: /^Now, / }).tap();
  await button('Save reservation').tap();
  await expectText('Walk-in arrived');

  await button('Open ticket').tap();
  await expect(orderPanel(page).getByText('T4 #1')).toBeVisible();
  await addItems(page, 'Calamari');
  await fireOrder(page);
  await till.goTo('Restaurant');
  // Waiting for the header first matters: `isHidden` below answers at once, so on a floor that was
  // still loading it would report the button as hidden.
  await expect(ticketHeader('T4 #1')).toHaveAccessibleName('T4 #1, Fired, 1 item');
  // The card is open already if the drawer saw it as a draft before the order screen came up.
  if (await button('Unfire ticket').isHidden()) await ticketHeader('T4 #1').tap();
  await button('Unfire ticket').tap();
  await expect(ticketHeader('T4 #1')).toHaveAccessibleName('T4 #1, Draft, 1 item');
  // Unfiring withdraws the order from the backend's list as well as relabelling the card. The
  // empty array matches only an empty list.
  expect(
    await restaurant.api(`/api/pos/orders?restaurant=${restaurant.restaurantId}&test=false`),
  ).toMatchObject({
    orders: [],
  });

  await button('Edit ticket').tap();
  await expect(orderLine(page, 'Calamari')).toBeVisible();
  await addItems(page, 'Marinated olives');
  // £12.50 for the two items: £8.50 for Calamari and £4.00 for the olives. Checked before leaving
  // the order screen, so that the floor is opened on a saved ticket.
  await expectSavedTotals(restaurant, [1250]);
  await button('Open table tickets').tap();
  await expect(ticketHeader('T4 #1')).toHaveAccessibleName('T4 #1, Draft, 2 items');

  await chooseAction('Void tab', 'Dine and dash');
  await expectText('Table empty');
  // The session is closed rather than deleted, and keeps the reason chosen in the menu. `toEqual`
  // on the whole result also shows that the restaurant has had just this one session.
  expect(
    await restaurant.sql(
      `select status, void_reason from table_sessions s join restaurant_reservations r on r.id = reservation_id
       where s.restaurant_id = $1`,
      [restaurant.restaurantId],
    ),
  ).toEqual([{ status: 'completed', void_reason: 'dine_and_dash' }]);
});

test('tables are joined and separated, and a party and a ticket move', async ({ till, restaurant }) => {
  await (await seatTable(restaurant, till.register, 'T4')).addDraft();
  // T1 is occupied but has no ticket. It can therefore refuse a party that wants the table, and
  // later take in a ticket as its first.
  await seatTable(restaurant, till.register, 'T1');
  const { button, tapTables, expectText, expectDrawer, ticket, chooseAction } = await openService(
    till,
    restaurant,
  );

  await button('Join tables').tap();
  await tapTables('T4');
  // A single table cannot be joined; the button counts the tables chosen so far.
  await expect(button('Join (1)')).toBeDisabled();
  await tapTables('T5');
  // The first attempt ends in an error on the till, but the choice of tables stays. Repeating it
  // must end in the joined pair, not in a second error.
  await till.loseNextAnswer('join_pos_tables');
  await button('Join (2)').tap();
  await expectText('Could not join tables');
  await button('Join (2)').tap();
  await expectDrawer('T4/T5');
  await expect(ticket('T4/T5 #1')).toBeVisible();

  await button('Separate tables').tap();
  // Chooses which of the two tables keeps the tickets. "Move tab" below then moves the party of
  // T5.
  await button('T5').tap();
  await expectText('Tickets on T5.');

  await chooseAction('Move tab');
  // A party needs a free table, so T1 is refused and T2 accepted. For a single ticket it is the
  // reverse: T3 is refused for being empty, and T1 accepted for being seated.
  await tapTables('T1');
  await expectText('Table taken');
  await tapTables('T2');
  await expectDrawer('T2');

  await button('Move ticket').tap();
  await tapTables('T3');
  await expectText('Table is empty');
  await tapTables('T1');
  await expect(ticket('T1 #1')).toBeVisible();
  // T2 stays seated although its ticket has gone to T1. T4 and T5 were freed by the separation and
  // the move.
  expect(await seatedTables(restaurant)).toEqual(['T1', 'T2']);
});

test('the open ticket follows its party to another table', async ({ till, restaurant }) => {
  const { page } = till;
  await (await seatTable(restaurant, till.register, 'T4')).addDraft();
  const { button, tapTables, expectDrawer, chooseAction } = await openService(till, restaurant);
  await tapTables('T4');
  await button('Edit ticket').tap();
  // The order screen must have the ticket open before the move; otherwise finding "T5 #1" there
  // later would not show that it had followed.
  await expect(orderPanel(page).getByText('T4 #1')).toBeVisible();
  await button('Open table tickets').tap();
  await chooseAction('Move tab');
  await tapTables('T5');
  await expectDrawer('T5');
  await till.goTo('Order taking');
  await expect(orderPanel(page).getByText('T5 #1')).toBeVisible();
});

test('a quick tab is seated, and the order screen works its table', async ({ till, restaurant }) => {
  const { page, register } = till;
  await (await seatTable(restaurant, register, 'T1')).addDraft();
  await openSampleTab(restaurant, register, [sampleLine('Negroni', 950)], {
    p_fulfillment_type: 'quick_tab',
  });
  const { button, tapTables, expectText } = await openService(till, restaurant);
  const guests = page.getByRole('slider', { name: 'PAX' });

  // A function, because the choice is made twice: first to leave it with the back button, then to
  // go through with it.
  const chooseTable = async () => {
    await page.getByRole('tab', { name: 'Quick tabs' }).tap();
    await page.getByRole('button', { name: /^Move/ }).tap();
  };
  await chooseTable();
  await expect(button('Cancel table selection')).toBeVisible();
  await till.pressBack();
  await expect(button('Cancel table selection')).toBeHidden();
  await chooseTable();
  // Set while the table is being chosen, and carried over to it: the slider reads 2 once T4 is
  // seated.
  await button('More guests').tap();
  await tapTables('T4');
  await expect(orderPanel(page).getByText('T4 #1')).toBeVisible();
  await expect(button('Open table tickets')).toHaveText('1');
  await expect(guests).toHaveAttribute('aria-valuetext', '2');
  // `press` does not wait for a control to be enabled, as a tap does, so the key could be lost
  // without this.
  await expect(guests).toBeEnabled();
  await guests.press('ArrowUp');
  await expect(guests).toHaveAttribute('aria-valuetext', '3');

  await swipeTo(page, 'T1 #1', 'previous');
  await expect(orderLine(page, 'Soup')).toBeVisible();
  await button('Change order type').tap();
  // The ticket leaves T1 but its party does not: the floor later shows "Tab is empty" there, not
  // "Table empty".
  await button('Takeaway').tap();
  await expect(orderPanel(page).getByText(/^Takeaway #/)).toBeVisible();

  await till.goTo('Restaurant');
  await tapTables('T4');
  await expectText('T4 · 4 seats · 3 guests');
  await tapTables('T1');
  await expectText('Tab is empty');
});

test('a call for staff opens its table, and is cleared on every device', async ({
  till,
  newTill,
  restaurant,
}) => {
  const other = await newTill({ name: 'Bar' });
  await openService(other, restaurant);
  // The second till looks at the quick tabs, not at T3, so the request has to reach it outside the
  // table's own drawer.
  await other.page.getByRole('tab', { name: 'Quick tabs' }).tap();
  await restaurant.control('order-by-qr', { paid: true });
  await restaurant.control('call-staff', { table: 'T3' });
  const done = { name: 'Mark staff request for Dining room · T3 done' };
  // This till has not opened the floor. Tapping the notice must by itself lead to T3's drawer.
  await till.page.getByText('Staff needed').tap();
  await expect(other.page.getByRole('button', done)).toBeVisible();
  await expect(till.page.getByRole('heading', { name: 'T3 · Paid' })).toBeVisible({ timeout: 20_000 });
  await till.page.getByRole('button', done).tap();
  await expect(till.page.getByRole('button', done)).toBeHidden();
  // Marked as done on the first till alone; the second has to learn of it from the backend.
  await expect(other.page.getByRole('button', done)).toBeHidden();

  await till.page.getByRole('button', { name: 'Actions', exact: true }).tap();
  await till.page.getByRole('button', { name: 'Clear table' }).tap();
  await expect(till.page.getByText('Table empty')).toBeVisible();
});
