/*
 * Moves kitchen printing from one printer or till to another while orders keep coming, and checks
 * that no ticket is lost or doubled. Orders are fired or sold through the till's own screens, and
 * the paper of the simulated printers is then reduced to a list of dishes. The dishes serve as
 * markers, so a repeated or absent name in that list gives the fault away. Skipped time lets the
 * tills sync and take over each other's jobs, so the order of skips and printer changes matters.
 */
import { addItems, checkoutButton, fireOrder, openNewTab } from '@e2e/support/orders';
import { finishPayment, payByCard } from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import type { Till } from '@e2e/support/till';
import { expect } from '@playwright/test';
import { openPrinting, press, toggle } from './printingPage';

test.use({ seed: { only: ['team', 'menu'] } });

const DISHES = ['Calamari', 'Burrata', 'Halloumi fries', 'Marinated olives'] as const;
type Dish = (typeof DISHES)[number];

async function take({ page }: Till, dish: Dish) {
  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, dish);
}

async function fire(till: Till, dish: Dish) {
  await take(till, dish);
  await fireOrder(till.page);
}

/**
 * Unlike fire, this sends the order through payment, the other way for a kitchen ticket to arise.
 */
async function sell(till: Till, dish: Dish) {
  await take(till, dish);
  await checkoutButton(till.page).tap();
  await payByCard(till.page);
  await finishPayment(till.page);
}

/** Every dish that has been printed, as often as it is on paper. */
async function dishesOn(...printers: { printed(): Promise<string[]> }[]) {
  // The printed functions are taken off their printers and called without them, so they must not
  // depend on this.
  const paper = (await Promise.all(printers.map(({ printed }) => printed()))).flat().join('\n');
  // Splitting on a text that occurs twice gives three pieces, so the count is the pieces less one.
  // The result follows the order of DISHES and not that of printing, so it says nothing about
  // sequence.
  return DISHES.flatMap((dish) => Array<Dish>(paper.split(`1 ${dish}`).length - 1).fill(dish));
}

test('a kitchen printer breaks and is replaced: each ticket is on paper once, whichever is done first', async ({
  till,
  skipTime,
}) => {
  const { page } = till;
  async function remove(printer: string) {
    await openPrinting(till);
    await press(page, printer, 'Remove printer');
    await skipTime(31_000);
  }
  // The states of kitchen jobs that are neither sent nor cancelled. Returning states instead of a
  // count makes a failed comparison show where a ticket is stuck.
  const waitingTickets = () =>
    page.evaluate(async () =>
      (await korvelSimulator.printers.jobs()).flatMap(({ kind, state }) =>
        kind === 'kitchen' && !['sent', 'cancelled'].includes(state) ? [state] : [],
      ),
    );
  const broken = await connectPrinter(till, 'kitchen', { roles: ['kitchen'] });
  // Unplugged before the first order, so Calamari has to wait for a printer that will not come
  // back.
  await broken.unplug();
  await fire(till, 'Calamari');

  const second = await connectPrinter(till, 'bar', { roles: ['kitchen'] });
  await fire(till, 'Burrata');
  await sell(till, 'Halloumi fries');
  await remove('Kitchen');
  await expect.poll(waitingTickets).toEqual([]);
  // Calamari was meant for the broken printer and has moved to this one, next to the two dishes
  // ordered after it was connected.
  expect(await dishesOn(second)).toEqual(['Calamari', 'Burrata', 'Halloumi fries']);

  await second.unplug();
  await till.goTo('Order taking');
  await fire(till, 'Burrata');
  await remove('Bar');
  // No kitchen printer is left at this point, and the till has to say so while Burrata is still
  // waiting.
  await expect(page.getByText(/Assign a kitchen printer in Settings/)).toBeVisible();
  await till.goTo('Order taking');
  await sell(till, 'Marinated olives');
  const third = await connectPrinter(till, 'counter');
  // Each round adds 31 seconds and gives the jobs 5 real seconds to finish, so a handover that
  // takes several turns still passes.
  await expect(async () => {
    await skipTime(31_000);
    await expect.poll(waitingTickets, { timeout: 5_000 }).toEqual([]);
  }).toPass();
  // Burrata was ordered twice in this test, but its first ticket came out on the second printer,
  // so one belongs here.
  expect(await dishesOn(third)).toEqual(['Burrata', 'Marinated olives']);
});

test('the kitchen’s tablet fails, and its printer goes on at a till that had none: each ticket is on paper once', async ({
  till,
  newTill,
  skipTime,
}) => {
  const kitchen = await newTill({ name: 'Kitchen', locked: true });
  const first = await connectPrinter(kitchen, 'kitchen', { roles: ['kitchen'] });
  await skipTime(15_000);
  await sell(till, 'Calamari');
  await expect.poll(() => dishesOn(first)).toEqual(['Calamari']);

  await kitchen.goOffline();
  // Sold while the kitchen cannot hear of it, so this ticket has to wait until the printer is
  // connected to the selling till.
  await sell(till, 'Burrata');
  await skipTime(31_000);
  const moved = await connectPrinter(till, 'kitchen', { roles: ['kitchen'] });
  await sell(till, 'Halloumi fries');
  await skipTime(31_000);
  await expect.poll(() => dishesOn(moved)).toEqual(['Burrata', 'Halloumi fries']);

  await kitchen.goOnline();
  // The returning tablet gets two more rounds in which it could wrongly print Burrata as well.
  await skipTime(31_000);
  await skipTime(31_000);
  // Both printers are read together, so a ticket that came out at each of them would be listed
  // twice.
  expect(await dishesOn(first, moved)).toEqual(['Calamari', 'Burrata', 'Halloumi fries']);
});

test('the kitchen’s only printer is away from Settings for a moment: what a waiter fires meanwhile is on paper once', async ({
  till,
  newTill,
  skipTime,
}) => {
  const kitchen = await newTill({ name: 'Kitchen' });
  const printer = await connectPrinter(kitchen, 'kitchen', { roles: ['kitchen'] });
  const prints = toggle(kitchen.page, 'Print kitchen tickets');
  // One locator serves both checks, as it is evaluated anew each time.
  const waiterIsTold = till.page.getByText(/Assign a kitchen printer in Settings/);
  await openPrinting(kitchen);
  await press(kitchen.page, 'Kitchen');
  // Switched off, the printer remains connected but takes no kitchen tickets, so Calamari has
  // nowhere to go until the second tap.
  await prints.tap();
  await skipTime(15_000);
  await fire(till, 'Calamari');
  await expect(waiterIsTold).toBeVisible();
  await prints.tap();
  await skipTime(15_000);
  await expect.poll(() => dishesOn(printer)).toEqual(['Calamari']);

  await press(kitchen.page, 'Remove printer');
  await skipTime(15_000);
  await expect(waiterIsTold).toBeHidden();
  await fire(till, 'Burrata');
  await skipTime(15_000);
  // The waiter’s till takes over another printer, and the kitchen gets its own back.
  const spare = await connectPrinter(till, 'counter', { roles: ['kitchen'] });
  await connectPrinter(kitchen, 'kitchen', { roles: ['kitchen'] });
  // Either printer may rightly get the ticket, so the sum of both is what counts.
  const paper = () => dishesOn(printer, spare);
  await skipTime(15_000);
  await expect.poll(paper).toEqual(['Calamari', 'Burrata']);
  // The poll above stops at the first match. A late duplicate would show up only after this extra
  // time, which is why the paper is read again.
  await skipTime(61_000);
  await skipTime(31_000);
  expect(await paper()).toEqual(['Calamari', 'Burrata']);
});
