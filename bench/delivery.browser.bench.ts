import { callerCard, ringPhone } from '@e2e/support/delivery';
import { swipe } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import { commitsDuring, signInNoticeGone, timeToPaint, trackCommits } from './support/browser';
import { figuresOf, median } from './support/figures';

const report = figuresOf('Caller ID');

const isCardDrawn = () => document.querySelector('[aria-label="Caller"]') !== null;

test('the caller card', async ({ newTill, restaurant }) => {
  const { page, goTo } = await newTill({ beforeStart: (device) => trackCommits(device.page) });
  const { phone } = restaurant.seeded.delivery.regular;
  const card = callerCard(page);
  const ring = () => page.evaluate((number) => korvelSimulator.phoneLine.ring(number), phone);

  const samples: number[] = [];
  for (let call = 0; call < 7; call++) {
    samples.push(await timeToPaint(page, ring, isCardDrawn));
    await card.getByRole('button', { name: 'Dismiss' }).tap();
  }
  report('Call to its card, with the customer looked up', median(samples), { budget: 100, unit: 'ms' });

  // The whole app is counted, so all else must be at rest: the sign-in notice, the order screen's refreshes, and the
  // mouse, which would hover over whatever the card uncovers.
  await goTo('Settings');
  await signInNoticeGone(page);
  await page.evaluate(() => skipTime(1000));
  await ringPhone(page, phone);
  await card.getByRole('button', { name: 'Dismiss' }).tap({ trial: true });
  // The card grows upwards as it enters, and takes its handle along.
  await page.waitForTimeout(1000);
  const handle = (await card.getByRole('heading').boundingBox())!;
  const commits = await commitsDuring(page, () => swipe(page, handle, { x: 500, y: -200 }, 60));
  expect((await card.boundingBox())!.x).toBeGreaterThan(400);
  report('React commits in a drag of 60 moves, with the rings running', commits, {
    budget: 0,
    unit: 'count',
  });
});
