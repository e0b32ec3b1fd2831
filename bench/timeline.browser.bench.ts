/*
 * Measures the reservations screen under a full month: the time of its first opening, then the
 * React commits while a finger scrubs the timeline. The bookings are saved and commit tracking is
 * set up before the till starts. The restaurant's floor is visited first, to keep the loading of
 * the drawing engine out of the opening's time.
 */
import { centreOf, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { bookFullMonth } from './support/bookedMonth';
import { commitsDuring, timeToPaint, trackCommits } from './support/browser';
import { figuresOf } from './support/figures';

const report = figuresOf('Reservations workspace');

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

const isShown = (selector: string) => document.querySelector(selector) !== null;

test('opening and scrubbing with 200 tables and 5,000 bookings', async ({ newTill, restaurant }) => {
  await bookFullMonth(restaurant);
  const till = await newTill({ beforeStart: ({ page }) => trackCommits(page) });
  const { page } = till;
  const open = (selector: string) => timeToPaint(page, () => till.goTo('Reservations'), isShown, selector);

  // The drawing engine is fetched once per start, by whichever floor screen comes first.
  await till.goTo('Restaurant');
  await page.getByRole('img', { name: /^Room canvas/ }).waitFor();
  // Or what is left of that screen's drawing would be counted.
  await page.screenshot();
  // A second clock for the later milestone, since `timeToPaint` stops at the first one. It also
  // takes in the overhead of the calls between.
  const started = Date.now();
  report('First opening, to the timeline', await open('[aria-label^="12:30, "]'), {
    budget: 500,
    unit: 'ms',
  });
  // At every frame: a locator looks again only after half a second.
  await page.waitForFunction(isShown, '[aria-label*="tables occupied"]');
  report('First opening, to the floor and the last booking', Date.now() - started, {
    budget: 1_000,
    unit: 'ms',
  });

  const { x, y } = await centreOf(page.getByRole('group', { name: 'Reservation timeline' }));
  const finger = await touch(page, { x, y });
  // The first 20 px lie outside the counts, so whatever the start of the drag commits is left out.
  await finger.moveTo([{ x, y: y - 20 }]);
  const withinAQuarter = await commitsDuring(page, () => finger.moveTo([{ x, y: y - 80 }], 20));
  report('Renders in 20 frames of a scrub within a quarter hour', withinAQuarter, {
    unit: 'renders',
  });
  // Goes on from where the last move ended, with the finger still down, so the two counts do not
  // overlap.
  const twoHours = await commitsDuring(page, () => finger.moveTo([{ x, y: y - 80 - 268 }], 60));
  report('Renders in 60 frames of a scrub over eight quarter hours', twoHours, {
    budget: 20,
    unit: 'renders',
  });
  // Lifted after both counts, which keeps whatever the release commits out of them.
  await finger.lift();
});
