import { openCalendar } from '@e2e/reservations/calendarPage';
import { type Point, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { bookFullMonth } from './support/bookedMonth';
import { commitsDuring, timeToPaint, trackCommits } from './support/browser';
import { figuresOf } from './support/figures';

const report = figuresOf('Reservation calendar');
const FRAMES = 30;

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

test('pans and pinches a crowded week', async ({ newTill, restaurant }) => {
  test.slow();
  await bookFullMonth(restaurant);
  const till = await newTill({ beforeStart: ({ page }) => trackCommits(page) });
  const { page } = till;
  const calendar = await openCalendar(till);

  // Cards are mounted in strides as they come near, which is all that may render.
  async function measure(name: string, from: Point[], to: Point[]) {
    const fingers = await touch(page, ...from);
    const commits = await commitsDuring(page, () => fingers.moveTo(to, FRAMES));
    report(`Renders in ${FRAMES} frames of a ${name}`, commits, { budget: 3, unit: 'renders' });
    await fingers.lift();
  }
  const at = (...xs: number[]) => xs.map((x) => ({ x, y: 400 }));
  // As long as one stride, or the figure would go by the hour at which the calendar opens.
  await measure('pan', at(1100), at(440));
  await measure('pinch', at(600, 800), at(550, 850));
  report('Cards mounted', await calendar.cards.count(), { unit: 'count' });

  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  await tab('Layout').tap();
  // Or the floor's own drawing would be counted.
  await page.getByRole('img', { name: /^Room canvas/ }).screenshot();
  const opening = await timeToPaint(
    page,
    () => tab('Calendar').tap(),
    () => !!document.querySelector('[role=listitem]'),
  );
  report('Switch to the calendar', opening, { budget: 500, unit: 'ms' });
});
