import { centreOf, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { expect, type Locator } from '@playwright/test';
import { shapesOf } from '@/floor/model/floorRecords';
import { openFloor, saveFullRoom } from './floorPage';

// Without a graphics card every frame of the canvas is slow, and half the scale is a quarter of the pixels.
test.use({ seed: { only: ['team', 'floor'] }, deviceScaleFactor: 0.5 });
test.slow();

/** Turns a wheel slowly, so that it stops where it is let go. */
async function turn(wheel: Locator, by: { x?: number; y?: number }) {
  const { x, y } = await centreOf(wheel);
  await wheel.page().mouse.move(x, y);
  await wheel.page().mouse.down();
  await wheel.page().mouse.move(x + (by.x ?? 0), y + (by.y ?? 0), { steps: 6 });
  await wheel.page().mouse.up();
}

test('the floor is panned, pinched and fitted, and shows which tables are joined', async ({
  till,
  restaurant,
}) => {
  const { T6, T8 } = restaurant.seeded.floor.tableIds;
  await restaurant.sql(
    'insert into table_sessions (restaurant_id, table_id, joined_table_ids, guest_count) values ($1, $2, array[$3::uuid], 9)',
    [restaurant.restaurantId, T6, T8],
  );
  const floor = await openFloor(till, restaurant);
  await floor.drag([640, 440], [765, 490]);
  await expect
    .poll(floor.camera)
    .toEqual({ x: expect.closeTo(-20, 0), y: expect.closeTo(-86, 0), zoom: 0.8 });

  const before = await floor.onScreen([540, 560]);
  await floor.pinch([540, 560], 2);
  await expect.poll(floor.camera).toMatchObject({ zoom: expect.closeTo(1.6, 1) });
  expect(await floor.onScreen([540, 560])).toEqual({
    x: expect.closeTo(before.x, -1),
    y: expect.closeTo(before.y, -1),
  });
  await floor.tap([540, 560]);
  await floor.expectInfo('T6 · 6 seats · 9 guests');
  // T7 stands between the two, at (780, 560): their connector passes above or below it, and does not run up to it.
  await expect.poll(() => floor.showsBlue([770, 400], [790, 720])).toBe(true);
  expect(await floor.showsBlue([735, 550], [825, 570])).toBe(false);

  await floor.button('Edit layout').click();
  await expect(floor.button('Reset view')).toHaveText('160%');
  await floor.button('Fit room').click();
  await expect(floor.button('Reset view')).not.toHaveText('160%');
  await floor.tap([1080, 800]);
  await floor.expectInfo('T11 · 5 seats · move');

  // A second finger turns a drag into a pinch, and the table stays where it was.
  const start = await floor.onScreen([1080, 800]);
  const finger = await touch(till.page, start);
  await finger.moveTo([{ x: start.x - 80, y: start.y }], 4);
  await finger.add({ x: start.x - 200, y: start.y });
  await finger.lift();
  await floor.tap([1080, 800]);
  await floor.expectInfo('T11 · 5 seats · resize');
  await expect(floor.button('Undo')).toBeDisabled();
});

test('a table is added, shaped, labelled and saved, and another device follows', async ({
  till,
  newTill,
  restaurant,
}) => {
  const bar = await newTill({ name: 'Bar' });
  const other = await openFloor(bar, restaurant);
  await other.button('Edit layout').click();
  for (const choice of ['Round table', 'Square table'] as const) await other.add(choice);
  await bar.goTo('Reservations');
  const floor = await openFloor(till, restaurant);
  const added = async () => (await floor.draft()).tables.at(-1);
  await floor.button('Edit layout').click();
  await floor.add('Square table');
  await floor.expectInfo('T12 · 4 seats · move');

  await floor.drag([400, 400], [1404, 396]);
  await expect.poll(added).toMatchObject({ x: 1400, y: 400 });
  await floor.tap([1400, 400], [1400, 400]);
  await floor.expectInfo('T12 · 4 seats · rotate');
  await floor.drag([1430, 400], [1400, 500]);
  await expect.poll(added).toMatchObject({ rotation: 90 });
  await floor.tap([1400, 400], [1400, 400], [1400, 400]);
  await floor.drag([1400, 425], [1400, 545]);
  await floor.expectInfo('T12 · 8 seats · resize');
  expect(await added()).toMatchObject({ width: 180, height: 60, x: 1400, y: 460 });

  await turn(till.page.getByLabel('Table letter'), { y: -23 });
  await expect.poll(added).not.toMatchObject({ label_letter: 'T' });
  await turn(till.page.getByLabel('Seating arrangement'), { x: -38 });
  await expect.poll(added).not.toMatchObject({ seating_arrangement: 'square-4-sides' });
  const table = (await added())!;

  await floor.expectNotice('Layout saved', () => floor.button('Save layout').click());
  const [row] = await restaurant.sql('select * from restaurant_tables where id = $1', [table.id]);
  expect(row).toMatchObject(table);
  await bar.goTo('Restaurant');
  await other.expectInfo('16 tables');

  // What was left half-way there would remove the new table.
  await other.button('Edit layout').click();
  await other.expectInfo('17 tables');
  await expect(other.button('Start from theirs')).toBeVisible();
  // Whoever is at the PIN pad has no say in it.
  await bar.lock();
  await expect(other.button('Start from theirs')).toBeHidden();
  await bar.unlock();
  await other.button('Edit layout').click();
  await other.button('Start from theirs').click();
  await other.expectInfo('16 tables');
  await other.button('Undo').click();
  await other.expectInfo('17 tables');
});

test('shapes are drawn, rounded, cut, extended and joined, and every step can be undone', async ({
  till,
  restaurant,
}) => {
  const floor = await openFloor(till, restaurant);
  const drawn = async () => shapesOf(await floor.draft()).slice(5);
  const outlines = async () =>
    (await drawn()).map(
      ({ points, closed }) => `${points.map(({ x, y }) => `${x},${y}`).join(' ')}${closed ? ' closed' : ''}`,
    );
  const steps: unknown[] = [[]];
  async function expectStep(...expected: string[]) {
    await expect.poll(drawn).not.toEqual(steps.at(-1));
    expect(await outlines()).toEqual(expected);
    steps.push(await drawn());
  }

  await floor.button('Edit layout').click();
  await floor.expectNotice('Tap to place the first point', () => floor.add('Add shape'));
  await floor.tap([1283, 396], [1600, 410], [1500, 600]);
  await floor.button('Undo').click();
  await floor.tap([1600, 720], [1280, 720], [1285, 405]);
  await expectStep('1280,400 1600,400 1600,720 1280,720 closed');

  await floor.tap([1280, 400]);
  await floor.expectInfo('Shape 6 · 1 points');
  await floor.drag([1263, 383], [1288, 408]);
  await expectStep('1280,400 1600,400 1600,720 1280,720 closed');
  expect((await drawn())[0]!.cornerRadii).toEqual([expect.closeTo(85, -1), 0, 0, 0]);

  await floor.tap([1600, 720]);
  await floor.button('Delete point').click();
  await expectStep('1280,720 1280,400 1600,400');
  await floor.tap([1600, 400], [1600, 520]);
  await expectStep('1280,720 1280,400 1600,400 1600,520');
  await floor.tap([1600, 400]);
  await floor.button('Delete point').click();
  await expectStep('1280,720 1280,400');

  await floor.add('Add shape');
  await floor.tap([1440, 400], [1600, 400]);
  await floor.button('Finish shape').click();
  await expectStep('1280,720 1280,400', '1440,400 1600,400');
  await floor.tap([1440, 400], [1280, 400]);
  await expectStep('1600,400 1440,400 1280,400 1280,720');

  for (const step of steps.toReversed().slice(1)) {
    await floor.button('Undo').click();
    await expect.poll(drawn).toEqual(step);
  }
  for (const step of steps.slice(1)) {
    await floor.button('Redo').click();
    await expect.poll(drawn).toEqual(step);
  }
});

test('edits made offline outlast a failed save and a restart, until they are discarded', async ({
  till,
  restaurant,
}) => {
  const floor = await openFloor(till, restaurant);
  await till.goOffline();
  await floor.button('Edit layout').click();
  await floor.add('Round table');
  await floor.button('Duplicate selection').click();
  await floor.expectInfo('T13 · 4 seats · move');
  await floor.button('Zoom in').click();
  await floor.expectNotice('Connection unavailable. Check your internet connection.', () =>
    floor.button('Save layout').click(),
  );

  // Signing in needs the backend; the rooms stay out of reach.
  await till.failRequests('restaurant_rooms');
  await till.goOnline();
  await till.restart();
  await till.unlock();
  await till.goTo('Restaurant');
  await expect(floor.canvas).toBeVisible({ timeout: 30_000 });
  await floor.expectInfo('15 tables');
  await floor.button('Edit layout').click();
  await floor.expectInfo('17 tables');
  await expect(floor.button('Reset view')).toHaveText('90%');
  await floor.button('Undo').click();
  await floor.expectInfo('16 tables');

  await till.pressBack();
  await floor.button('Continue').click();
  await floor.button('Edit layout').click();
  await floor.expectInfo('15 tables');
  await expect(floor.button('Redo')).toBeDisabled();
});

test('a full room refuses more, and says why', async ({ till, restaurant }) => {
  await saveFullRoom(restaurant);
  const floor = await openFloor(till, restaurant);
  await floor.button('Edit layout').click();
  await floor.button('Reset view').click();

  await floor.button('Switch to placement mode').click();
  const { x, y } = await floor.onScreen([40, 300]);
  // One slow frame between its two taps makes a double tap two single ones.
  await expect(async () => {
    await till.page.mouse.dblclick(x, y);
    await expect(till.page.getByText('A room can contain up to 200 tables.')).toBeVisible({ timeout: 3000 });
  }).toPass();
  await floor.expectNotice('This room already has 200 shapes.', () => floor.add('Add shape'));
  await floor.expectInfo('200 tables');
});
