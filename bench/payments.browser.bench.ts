/*
 * Measures what a payment costs on a till, in time and in requests. The first test taps Done five
 * times while the printer stalls, takes the request's own duration out of each sample and reports
 * the median. The second records an idle minute first, because both of its figures are set against
 * that baseline: a cash sale by a count scaled to its duration, the wait at the card reader path
 * by path.
 */
import { addItems } from '@e2e/support/orders';
import { finishPayment, methodButton, openCharge, payCash } from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import type { Page, Request } from '@playwright/test';
import { groupBy, sumBy } from '@/lib/collections';
import { timeToPaint } from './support/browser';
import { figuresOf, median } from './support/figures';

const report = figuresOf('Payments');
const PAYMENTS = 5;
/** Long enough for each poll of a till to come as often as it should. */
const MINUTE_MS = 60_000;

test.use({ seed: { only: ['team', 'menu'] } });

/**
 * Runs inside the page, where `timeToPaint` sends its source text, so it can use nothing from this
 * module.
 */
const isConfirmed = () => document.querySelector('[aria-label="Charge amount"]') !== null;

test('from Done to the confirmation, with a printer that has stalled', async ({ till }) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'counter', { automaticReceipts: true });
  await printer.set({ fault: 'stall' });

  const samples: number[] = [];
  for (let payment = 0; payment < PAYMENTS; payment++) {
    await openCharge(page, 'Calamari');
    await methodButton(page, 'Cash').tap();
    await pressDigits(page, '10');
    await page.getByRole('button', { name: 'Collect' }).tap();
    // A finger that bounces there presses nothing.
    await page.waitForTimeout(250);

    // Listening starts before the tap, or a fast answer could finish unheard.
    const answered = page.waitForEvent('requestfinished', (request) =>
      request.url().includes('complete_pos_cash'),
    );
    const total = await timeToPaint(
      page,
      () => page.getByRole('button', { name: 'Done' }).tap(),
      isConfirmed,
    );
    // `responseEnd` counts from the request's own start, so the app's share remains: a paint after
    // 180 ms with an answer at 120 ms gives 60.
    samples.push(total - (await answered).timing().responseEnd);
    await finishPayment(page);
  }
  report('Done to confirmation, beyond the round trip', median(samples), { budget: 100, unit: 'ms' });
});

/** The paths of the requests that the backend gets during an action, and how long that takes. */
async function requestsDuring(page: Page, action: () => Promise<unknown>) {
  const paths: string[] = [];
  const note = (request: Request) => {
    const { pathname } = new URL(request.url());
    // The query is left out, so polls that differ just in their parameters fall into one group
    // later.
    if (/^\/(rest|auth|api|storage)\//.test(pathname)) paths.push(pathname);
  };
  const startedAt = Date.now();
  page.on('request', note);
  await action();
  page.off('request', note);
  return { paths, ms: Date.now() - startedAt };
}

test('requests of a cash sale and of a wait at the card reader, beyond those of an idle till', async ({
  till,
}) => {
  const { page } = till;
  await connectPrinter(till, 'counter', { automaticReceipts: true });
  const settle = () => page.waitForTimeout(3_000);
  await settle();
  const idle = await requestsDuring(page, () => page.waitForTimeout(MINUTE_MS));
  // Scales the idle traffic to the action's length: with 12 requests in an idle 60 s, a sale of 10
  // s that made 9 counts as 9 - 2 = 7.
  const beyondIdle = ({ paths, ms }: typeof idle) => paths.length - (idle.paths.length * ms) / idle.ms;

  const sales: number[] = [];
  for (let payment = 0; payment < PAYMENTS; payment++) {
    await addItems(page, 'Marinated olives');
    await settle();
    const sale = await requestsDuring(page, async () => {
      await openCharge(page, 'Calamari');
      await payCash(page, '20');
      await finishPayment(page);
    });
    sales.push(beyondIdle(sale));
  }
  report('Requests of a cash sale', sumBy(sales, (count) => count) / PAYMENTS, { budget: 12, unit: 'count' });

  await openCharge(page, 'Calamari');
  await methodButton(page, 'Card').tap();
  const wait = await requestsDuring(page, () => page.waitForTimeout(MINUTE_MS));
  // Each offsets only its like: an idle till looks for other open orders, and one at the reader does not.
  const usual = groupBy(idle.paths, (path) => path);
  // `pop` uses up one idle request per match: after 6 idle polls of a path, a seventh and eighth
  // during the wait remain. Both windows last a minute, so nothing is scaled, and a third of the
  // rest is the figure for 20 s.
  const added = wait.paths.filter((path) => !usual.get(path)?.pop());
  report('Requests in 20 s at the card reader', added.length / 3, { budget: 4, unit: 'count' });
});
