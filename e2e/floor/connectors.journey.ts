import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import { openFloor } from './floorPage';

test.use({ seed: { only: ['team', 'floor'] } });

test('joined tables are linked by a connector that goes round the table between them', async ({
  till,
  restaurant,
}) => {
  const { T6, T8 } = restaurant.seeded.floor.tableIds;
  await restaurant.sql(
    'insert into table_sessions (restaurant_id, table_id, joined_table_ids) values ($1, $2, array[$3::uuid])',
    [restaurant.restaurantId, T6, T8],
  );
  const floor = await openFloor(till, restaurant);
  await floor.tap([540, 560]);
  // T7 stands at (780, 560): the line passes above or below it, and does not run up to it.
  await expect.poll(() => floor.showsBlue([770, 400], [790, 720])).toBe(true);
  expect(await floor.showsBlue([735, 550], [825, 570])).toBe(false);
});
