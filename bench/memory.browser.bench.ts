import { openKitchen } from '@e2e/support/kitchen';
import { test } from '@e2e/support/test';
import { expectShowing, transactionRows } from '@e2e/support/transactions';
import { expect, type Page, type WebSocket } from '@playwright/test';
import { PAGE_SIZE } from '@/transactions/model/list/transactionsQuery';
import { heapMegabytes } from './support/browser';
import { figuresOf } from './support/figures';

declare global {
  function pendingTimerCount(): number;
}

const report = figuresOf('Memory');
const ORDERS_A_ROUND = 30;
const ROUNDS_A_HALF = 10;
/** Longer than any notice or request deadline lasts. */
const SETTLING_MS = 30_000;

/** The pattern of a button's name: it is pressed, or merely awaited, once it is enabled. */
type Step = string | { awaited: string };

const EAT_HERE = ['^Open a new tab$', '^Eat here .quick', { awaited: '^Void tab$' }];
const RING_UP = ['^Calamari,', '^Marinated olives,'];
const BY_CARD = [...RING_UP, '^Checkout ', '^Pay by Card$', '^Continue$', '^Done$'];
const PAY_LATER = [...RING_UP, '^Checkout ', '^Pay by Pay later$'];
const FIRED = [...EAT_HERE, ...RING_UP, '^Fire order$', '^Fire ticket$'];

test.use({ seed: { only: ['team', 'menu'] } });

/** Runs in the page, where a press costs a frame and not a round trip: 300 orders are some 1,600 presses. */
async function takeOrders(orders: Step[][]) {
  async function until<Found>(what: string, find: () => Found) {
    const giveUpAt = performance.now() + 20_000;
    for (let found = find(); performance.now() < giveUpAt; found = find()) {
      if (found) return found;
      await new Promise(requestAnimationFrame);
    }
    throw new Error(`Never saw ${what}.`);
  }
  const panel = () => document.querySelector('[aria-label="Current order"]');
  const buttonNamed = (name: string) =>
    [...document.querySelectorAll<HTMLElement>('[role=button]:not([aria-disabled=true])')].findLast(
      (each) =>
        new RegExp(name).test(each.ariaLabel ?? each.textContent) && !each.closest('[aria-hidden=true]'),
    );

  for (const steps of orders) {
    for (const step of steps) {
      const name = typeof step === 'string' ? step : step.awaited;
      const button = await until(name, () => buttonNamed(name));
      if (name === step) button.click();
    }
    await until('an empty order', () => panel()?.textContent.includes('No active tab'));
  }
}

/** Counts the realtime channels that the page has joined and not left, from its next load on. */
function trackChannels(page: Page): () => number {
  const joined = new Map<WebSocket, Set<string>>();
  page.on('websocket', (socket) => {
    const topics = new Set<string>();
    joined.set(socket, topics);
    socket.on('close', () => joined.delete(socket));
    socket.on('framesent', ({ payload }) => {
      const [, , topic, event] = JSON.parse(String(payload));
      if (event === 'phx_join') topics.add(topic);
      if (event === 'phx_leave') topics.delete(topic);
    });
  });
  return () => [...joined.values()].flatMap((topics) => [...topics]).length;
}

test('600 orders, with a look at the other screens after every 30', async ({
  newTill,
  restaurant,
  skipTime,
}) => {
  test.slow();
  let channelCount = () => 0;
  const till = await newTill({
    async beforeStart({ page }) {
      channelCount = trackChannels(page);
      await page.emulateMedia({ reducedMotion: 'reduce' });
    },
  });
  const { page } = till;
  // Painting would take most of the time, and holds nothing on the heap.
  await page.addStyleTag({ content: 'html { opacity: 0 }' });
  const orders = Array.from({ length: ORDERS_A_ROUND / 3 }, () => [BY_CARD, FIRED, PAY_LATER]).flat();

  let payments = 0;
  async function round() {
    await page.evaluate(takeOrders, orders);
    await till.goTo('Transactions');
    // Left sooner, the screen holds its page of rows in some rounds and not in others.
    payments += ORDERS_A_ROUND / 3;
    const listed = Math.min(payments, PAGE_SIZE);
    await expectShowing(page, `1–${listed} of ${payments}`);
    await expect(transactionRows(page)).toHaveCount(listed);
    await openKitchen(till);
    // The kitchen keeps up. Tickets that are left open are rightly held, and drawn, by its screen.
    await restaurant.sql(
      'update orders set kds_completed_at = placed_at where restaurant_id = $1 and kds_completed_at is null',
      [restaurant.restaurantId],
    );
    await expect(page.getByText("You're all caught up")).toBeVisible();
    await till.goTo('Order taking');
  }

  async function measure() {
    await skipTime(SETTLING_MS);
    await skipTime(SETTLING_MS);
    const heap = await heapMegabytes(page);
    return { heap, timers: await page.evaluate(() => pendingTimerCount()), channels: channelCount() };
  }

  await round();
  const early = await measure();
  expect(early.channels).toBeGreaterThan(0);
  for (let done = 1; done < ROUNDS_A_HALF; done++) await round();
  const halfway = await measure();
  for (let done = 0; done < ROUNDS_A_HALF; done++) await round();
  const late = await measure();

  report('Heap after 30 orders', early.heap, { unit: 'MB' });
  // This one mostly measures warming up: compiled code, and screens that fill. A leak shows in the next.
  report('Heap after 300 orders, against 30', halfway.heap / early.heap, { unit: '×' });
  report('Heap after 600 orders, against 300', late.heap / halfway.heap, { budget: 1.05, unit: '×' });
  // A request that happens to be under way holds a few timers.
  report('Timers after 600 orders', late.timers, { budget: early.timers + 5, unit: 'count' });
  report('Realtime channels after 600 orders', late.channels, { budget: early.channels, unit: 'count' });
});
