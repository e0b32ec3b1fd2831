import { type Point, tapAt } from '@e2e/support/fingers';
import type { Till } from '@e2e/support/till';
import { expect, type Locator } from '@playwright/test';

/** The calendar's text lets touches through to the canvas, so it is found by where it is drawn. */
async function middleOf(text: Locator): Promise<Point> {
  const { x, y, width, height } = (await text.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

export async function openCalendar(till: Till) {
  const { page } = till;
  await till.goTo('Reservations');
  await page.getByRole('tab', { name: 'Calendar', exact: true }).tap();
  const cards = page.getByRole('list', { name: 'Bookings' }).getByRole('listitem');
  const hourX = async (time: string, day = 0) =>
    (await middleOf(page.getByText(time, { exact: true }).nth(day))).x;
  await cards.first().waitFor();
  // It opens an hour before the present, which is 12:30.
  await expect.poll(() => hourX('12:00')).toBeLessThan(350);

  return {
    cards,
    hourX,
    tapAt: (point: Point) => tapAt(page, point),
    middleOf,
    tapCard: async (card: Locator) => tapAt(page, await middleOf(card)),
    async cell(table: string, time: string, day = 0): Promise<Point> {
      const { y } = await middleOf(page.getByText(table, { exact: true }).filter({ visible: true }).first());
      return { x: await hourX(time, day), y };
    },
  };
}
