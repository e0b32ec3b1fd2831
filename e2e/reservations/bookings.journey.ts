/*
 * Runs the reservations workspace against a real backend, with a second device or a direct
 * database change as the rival. The helpers from openWorkspace tap and read the screen, and their
 * stored lookup reads the booking as the backend has it. Most checks therefore come in pairs: what
 * the host sees, and what was saved. Where two sides compete, the test waits for the first to be
 * stored before the other goes ahead.
 */
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import { openWorkspace } from './workspacePage';

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

test('a guest found by phone is booked and seated, and a walk-in leads to the floor', async ({
  till,
  restaurant,
}) => {
  const { button, press, lookUp, slot, row, text, stored } = await openWorkspace(till, restaurant);
  await press('New reservation', 'Reservation', 'All-day dining', 'Select date', '14:00');
  await lookUp('44 7400 123401');
  await till.page.getByLabel('Allergies').fill('Sesame');
  await press('Save reservation');
  await slot('14:00').tap();
  // The table in the middle may be whichever one was assigned, but there has to be one.
  await expect(row('Noah Patel')).toHaveAccessibleName(/^Noah Patel, 14:00, 2 guests, \w+\d, confirmed$/);

  await row('Noah Patel').tap();
  await press('Guest arrived', 'View reservation');
  await expect(text('Arrived')).toBeVisible();
  // A small tablet shows no more than the first fields.
  const [allergies, phone] = await Promise.all(['Sesame', 'Phone'].map((name) => text(name).boundingBox()));
  expect(allergies!.y).toBeLessThan(phone!.y);
  await expect
    .poll(() => stored('Noah Patel', '14:00'))
    .toMatchObject({ status: 'seated', allergies: 'Sesame' });
  // The join asks for the same booking and the same table, so a party seated elsewhere than booked
  // would not be found. Sittings that have ended are left out.
  const seatedParties = `select guest_name from table_sessions sitting
    join restaurant_reservations booking on booking.id = sitting.reservation_id and booking.table_id = sitting.table_id
    where sitting.restaurant_id = $1 and ended_at is null`;
  expect(await restaurant.sql(seatedParties, [restaurant.restaurantId])).toEqual([
    { guest_name: 'Noah Patel' },
  ]);

  await till.pressBack();
  // The next button belongs to the view behind the details, so those have to be gone first.
  await expect(button('Back')).toBeHidden();
  await press('New reservation', 'Walk-in', 'Now, 90 mins', 'Save reservation');
  await expect(text('Walk-in arrived')).toBeVisible();
});

test('offline changes wait, and one overtaken by another device can be discarded', async ({
  till,
  restaurant,
  newTill,
}) => {
  const here = await openWorkspace(till, restaurant);
  const there = await openWorkspace(await newTill({ name: 'Host stand' }), restaurant);
  // The second workspace is opened before this, and stays online throughout.
  await till.goOffline();

  await here.slot('11:00').tap();
  await here.press('New reservation for 2026-06-12 at 11:00');
  await here.lookUp('44 7400 123401');
  await here.press('Save reservation');
  await here.row('Noah Patel').tap();
  await here.press('View reservation');
  await expect(here.text('Saved on this device · pending sync')).toBeVisible();
  await here.press('Back');

  await here.tapTable('T7');
  // This waits on the offline device as a change to a booking that was still confirmed when it was
  // made.
  await here.press('Undo confirmation', 'View reservation');
  await there.tapTable('T7');
  await there.press('Guest arrived');
  // The arrival has to be stored before the first till reconnects, or the two changes could land
  // in either order and the conflict might not arise.
  await expect.poll(() => there.stored('Hugo Fontaine', '13:00')).toMatchObject({ status: 'seated' });

  await till.goOnline();
  await expect(here.text('Hugo Fontaine: This reservation was changed on another device.')).toBeVisible();
  await expect(here.text('This change needs attention before it can sync.')).toBeVisible();
  // The other offline booking went through, so one refused change does not hold back the rest of
  // the queue.
  expect(await here.stored('Noah Patel', '11:00')).toMatchObject({ status: 'confirmed' });

  // The failure stays on show, clear of the menu's rows and of the back office's news.
  for (const topic of ['menu', 'reservations']) await restaurant.control('revise-data', { topic });
  await expect(here.text('Reservation schedule updated')).toBeVisible();
  await here.press('Change status', 'View reservation');
  await here.press('Discard changes', 'Continue');
  // The floor takes no tap until the question has gone.
  await expect(here.text('Discard pending changes?')).toBeHidden();
  await expect(here.text('Reservation not synced')).toBeHidden();
  await here.tapTable('T7');
  // With its own change dropped, this till shows the arrival recorded on the other device.
  await expect(here.button('Undo arrival')).toBeVisible();
});

test('a walk-in whose table another tablet takes first is told, and is seated at another', async ({
  till,
  restaurant,
}) => {
  const { press, text, slot, row, tapTable, stored } = await openWorkspace(till, restaurant);
  const { restaurantId, sql } = restaurant;
  // The rival sitting needs some booking of this restaurant to refer to, and which one makes no
  // difference.
  const anyBooking = 'select id from restaurant_reservations where restaurant_id = $1 limit 1';
  // Holds the till's request back until another party sits at the table it asks for, so the clash
  // happens every time and does not depend on timing.
  await till.page.route(
    '**/apply_pos_reservation_operation',
    async (route) => {
      // The table is read from the request itself, as the app picks it and the test cannot know it
      // beforehand.
      const taken = {
        restaurant_id: restaurantId,
        table_id: route.request().postDataJSON().p_command.input.table_id,
        reservation_id: await sql.value(anyBooking, [restaurantId]),
      };
      await sql.insert('table_sessions', [taken]);
      // The request goes on unchanged, so the refusal comes from the backend itself. As the route
      // applies once, the later move to T3 is left alone.
      await route.fallback();
    },
    { times: 1 },
  );
  await press('New reservation', 'Walk-in', 'Now, 90 mins', 'Save reservation');
  await expect(text('Open reservations')).toBeVisible();
  await press('Open reservations');
  await expect(text('Open reservations')).toBeHidden();
  // A pattern and not a fixed time, since a walk-in starts at the current minute: 12:30 to 12:39
  // all match.
  const now = '12:3\\d';
  await slot(now).tap();
  await row('Walk Walkinson').tap();
  await press('Change table');
  await expect(text('Arrival not saved')).toBeHidden();
  await tapTable('T3');
  await expect
    .poll(() => stored('Walk Walkinson', now))
    .toMatchObject({ status: 'seated', table_name: 'T3' });
  // Checked again after the move, since the old failure must not come back once the party is
  // seated.
  await expect(text('Arrival not saved')).toBeHidden();
});

test('a party on the waitlist gets a short seating, and the rest get tables by proposal', async ({
  till,
  restaurant,
}) => {
  const { press, lookUp, slot, row, text, stored, tapTable, pinchOn, button, chooseLayoutAction } =
    await openWorkspace(till, restaurant);
  await press('New reservation', 'Reservation', 'All-day dining', 'Select date');
  // Five taps on the same button enlarge the party before a time is chosen, and the time is then
  // offered with the waitlist.
  await press(...Array<string>(5).fill('More guests'), '18:00, join waitlist');
  await lookUp('44 7400 123404');
  await press('Add to waitlist');
  await slot('18:00').tap();
  await row('Freya Lindqvist').tap();
  await press('Confirm reservation', 'Assign table');
  const lookElsewhere = async () => {
    await till.goTo('Order taking');
    await till.goTo('Reservations');
  };
  // Both ways out, the back button and a visit to another page, must end the table selection.
  // Every round opens it again, so the code after the loop starts with the selection open.
  for (const leave of [till.pressBack, lookElsewhere]) {
    await expect(text('Select a table')).toBeVisible();
    await leave();
    await expect(text('Select a table')).toBeHidden();
    await row('Freya Lindqvist').tap();
    await press('Assign table');
  }

  // It would have been hers.
  await pinchOn('T8');
  // An occupied table is tried first: it gets an explanation, and the selection stays open for the
  // next tap.
  await tapTable('T1');
  await expect(text('This table is occupied at the start of the reservation.')).toBeVisible();
  await tapTable('T8');
  await expect(text('This table is available for 45 minutes.')).toBeVisible();
  await press('Assign table');
  // The shortened stay is stored as the booking's duration and also marked as a short seating.
  await expect
    .poll(() => stored('Freya Lindqvist', '18:00'))
    .toMatchObject({ status: 'confirmed', table_name: 'T8', duration_minutes: 45, short_seating: 45 });

  // For the birthday party of eight, and so no longer to be given away.
  const { T2, T3, T5, T8 } = restaurant.seeded.floor.tableIds;
  // One sitting at T8 takes up T2, T3 and T5 too, so none of the three may turn up in a proposal.
  const joined = { restaurant_id: restaurant.restaurantId, table_id: T8, joined_table_ids: [T2, T3, T5] };
  await restaurant.sql.insert('table_sessions', [joined]);
  // Builds the same "guest → table" text in SQL as the proposal shows, so a line read from the
  // screen can be looked up as it is. Its rows number one when the assignment is stored.
  const assignedAs = (line: string) =>
    restaurant.sql(
      `select id from restaurant_reservations
       where restaurant_id = $1 and date = private.today($1) and concat(guest_name, ' → ', table_name) = $2`,
      [restaurant.restaurantId, line],
    );
  for (const proposal of ['Efficiency first', 'Chronological', 'Flexible']) {
    // Only where it shows: a proposal made before the news of a change had arrived would be refused.
    await restaurant.sql(
      `update restaurant_reservations set table_id = null
       where restaurant_id = $1 and guest_name in ('Hannah Novak', 'Noah Patel') and table_id is not null`,
      [restaurant.restaurantId],
    );
    await chooseLayoutAction('Auto-assign tables');
    await press(proposal);
    // Waiting for both guests makes sure the cleared tables have reached this till before the
    // proposal is applied.
    await expect(till.page.getByText(/^2 assignments · 0 unassigned/)).toBeVisible();
    await expect(button('Apply assignments')).toBeEnabled();
    // Read before applying, while the proposal is still on screen.
    const lines = await till.page.getByText(/^(Hannah Novak|Noah Patel) → /).allInnerTexts();
    // The word boundary keeps a longer number, such as T21, from counting as T2.
    expect(lines.join()).not.toMatch(/T[235]\b/);
    await press('Apply assignments');
    // Both, since the next round would overtake one that is still on its way.
    for (const line of lines) await expect.poll(() => assignedAs(line)).toHaveLength(1);
  }
  // The last round left both guests with a table, so there is nothing to propose.
  await chooseLayoutAction('Auto-assign tables');
  await expect(button('Apply assignments')).toBeDisabled();
});
