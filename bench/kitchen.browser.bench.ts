/*
 * Measures in a browser how the kitchen display follows changes made outside it. The first test
 * fires 20 tabs one after another and times each until its card is painted. The second fills the
 * display with 500 orders by SQL, changes one dish 21 times and reads from the browser's own
 * metrics how long scripts ran. In both, a round ends by waiting for its result on screen, so that
 * the next one starts from a known state.
 */
import { card, cards, openKitchen } from '@e2e/support/kitchen';
import { test } from '@e2e/support/test';
import { fireTab } from '@local-backend/testing/fireTab';
import { openSampleTab } from '@local-backend/testing/sampleTab';
import { expect } from '@playwright/test';
import { timeToPaint } from './support/browser';
import { figuresOf, median, percentile } from './support/figures';

const report = figuresOf('Kitchen');

/**
 * Evaluated in the page, so the title comes in as an argument and not from a surrounding variable.
 */
const hasCard = (title: string) => document.querySelector(`article[aria-label="${title}"]`) !== null;

test('a fire reaches another display', async ({ till, restaurant }) => {
  await openKitchen(till);
  const samples: number[] = [];
  for (let number = 1; number <= 20; number++) {
    const tab = await openSampleTab(restaurant, till.register);
    // The tab is opened beforehand, so the sample covers the fire and its way to the display but
    // not the making of the order.
    const fire = () => fireTab(restaurant, till.register, tab.id);
    samples.push(await timeToPaint(till.page, fire, hasCard, `Takeaway #${number}`));
    // Declining the order takes its card away, and the wait for zero cards keeps it out of the
    // next sample.
    await restaurant.sql("update orders set status = 'declined' where pos_tab_id = $1", [tab.id]);
    await expect(cards(till.page)).toHaveCount(0);
  }
  report('Fire to the card on another device, p95', percentile(samples, 95), { budget: 300, unit: 'ms' });
});

test('one change among 500 open orders', async ({ till, restaurant: { sql, restaurantId } }) => {
  const { page } = till;
  // Order n is placed 500 - n seconds before now: order 1 is 499 seconds old and order 500 is new.
  // Joining with three positions gives 1,500 items, named "Dish 1" to "Dish 3" in each order.
  await sql(
    `with placed as (
       insert into orders (restaurant_id, order_number, placed_at)
       select $1, n, private.now($1) - interval '1 second' * (500 - n) from generate_series(1, 500) n
       returning id
     )
     insert into order_items (restaurant_id, order_id, position, title_snapshot)
     select $1, id, n, 'Dish ' || n from placed, generate_series(1, 3) n`,
    [restaurantId],
  );
  await openKitchen(till);
  await card(page, '#1').waitFor();

  const session = await page.context().newCDPSession(page);
  // With thread ticks, durations count the time that the thread really ran, so waiting and other
  // processes weigh less.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  async function scriptMs() {
    const { metrics } = await session.send('Performance.getMetrics');
    // ScriptDuration is a running total in seconds, hence the factor of 1000 and the subtraction
    // around each round.
    return (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN) * 1000;
  }

  const samples: number[] = [];
  for (let round = 0; round < 21; round++) {
    // The status alternates, so every round brings a real change, and the label awaited at its end
    // cannot be left over from the round before.
    const status = round % 2 ? 'ready' : 'working';
    const before = await scriptMs();
    // Listening starts before the update, or a response that came while the SQL call was still
    // returning would be missed.
    const read = page.waitForResponse(/\/api\/pos\/orders/);
    await sql(
      `update order_items set kds_status = $2
       where position = 1 and order_id = (select id from orders where restaurant_id = $1 and order_number = '1')`,
      [restaurantId, status],
    );
    await read;
    // The card is looked at only afterwards: polling for it would count as the page's own script.
    await page.waitForTimeout(100);
    samples.push((await scriptMs()) - before);
    await page.locator(`[aria-label^="Dish 1: ${status}" i]`).waitFor();
  }
  report('Script for one change among 500 orders', median(samples), { budget: 16, unit: 'ms' });
});
