/*
 * Walks through the printing settings as a user would, from finding a printer to clearing up
 * failed jobs. Taps go through the page helpers, while the simulated printers supply the bytes and
 * paper to compare with, and SQL shows what reached the backend. Faults are set on a printer
 * before the jobs that should suffer them and lifted before the repair. Job numbers follow the
 * order of printing, so the expectations depend on the sequence of calls.
 */
import { centreOf, swipe } from '@e2e/support/fingers';
import { connectPrinter, printerOn } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';
import { ticket } from '@/printing/testing/sampleOrder';
import { answerAndroid, button, expectText, openPrinting, press, tab, toggle } from './printingPage';

test.use({ seed: { only: ['team', 'storefront'] } });

const ONE_PIXEL_PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==';

/**
 * Without exact, CONNECTED would also match the DISCONNECTED group, since names are otherwise
 * matched as substrings.
 */
const listed = (page: Page, group: 'CONNECTED' | 'DISCONNECTED') =>
  page.getByRole('group', { name: group, exact: true });

test('a USB printer is found, allowed, named, set up, tested and removed', async ({
  till,
  restaurant: { sql, restaurantId },
  skipTime,
}) => {
  const { page } = till;
  const printer = printerOn(till);
  await openPrinting(till);
  await press(page, 'Find your printer', 'Scan for printers', 'Scan USB', 'Thermal printer 80');
  // Refusing first shows that the printer stays in the list and can be tapped again, which brings
  // the prompt back.
  await answerAndroid(page, 'Cancel');
  await expectText(page, 'Allow USB access to connect this printer.');
  await press(page, 'Thermal printer 80');
  await answerAndroid(page, 'OK');
  const name = page.getByRole('textbox', { name: 'Name printer' });
  await expect(name).toHaveValue('Printer 1');
  // The hint from the refusal must go once access is granted.
  await expect(page.getByText('Allow USB access')).toHaveCount(0);
  await name.fill('Till');
  await press(page, 'Save printer name');

  await toggle(page, 'Print Z-day reports').tap();
  await toggle(page, 'Cut paper after printing').tap();
  const feed = page.getByRole('slider', { name: 'Extra paper feed' });
  // Unlike a tap, a swipe does not wait for the save to end.
  await expect(toggle(page, 'Cut paper after printing')).not.toBeChecked();
  await expect(button(page, 'Advance paper now')).toBeEnabled();
  await swipe(page, await centreOf(feed), { x: 95 });
  await expect(feed).toHaveAttribute('aria-valuetext', '6 extra lines');
  await press(page, 'Advance paper now');
  // The last byte is the number of lines set on the slider. Comparing the whole list also proves
  // that nothing was written to the printer before this.
  await expect.poll(printer.writes).toEqual([[0x1b, 0x64, 6]]);
  await page.getByRole('radio', { name: 'Pin 5' }).tap();
  await press(page, 'Open drawer');
  // The feed was write 0, so the drawer command is write 1.
  await expect.poll(async () => (await printer.writes())[1]).toEqual([0x1b, 0x70, 1, 50, 250]);
  await press(page, 'Close till');
  await expect(listed(page, 'CONNECTED')).toContainText('USB 1209:8080 · C80-0001');
  await expect(page.getByLabel('Customer copies, Kitchen tickets', { exact: true })).toBeVisible();

  await press(page, 'Print receipt layout test', 'Send receipt layout test to Till');
  await expectText(page, 'Sent to printer · #1.');
  // The cut was switched off above, so the test receipt has to come out uncut.
  expect(await printer.printouts()).toMatchObject([
    { cut: false, text: expect.stringContaining('DELIVERY #245') },
  ]);
  await press(page, 'Close printer selection');

  await printer.unplug();
  // The settings have then just been synced, and would not be again for a while.
  await skipTime(15_000);
  await listed(page, 'DISCONNECTED').getByRole('button', { name: 'Till' }).tap();
  await press(page, 'Remove printer');
  await expectText(page, 'No printers saved.');
  // The backend hears of it before the next sale, whose ticket another till may have to print.
  const known =
    "select value -> 'printers' from pos_receipt_settings where restaurant_id = $1 and key = 'printers'";
  // Polled without skipping time, so the removal has to be sent promptly and not with some later
  // sync.
  await expect.poll(() => sql.value(known, [restaurantId]), { timeout: 5_000 }).toEqual([]);
});

test('a logo is chosen and a Bluetooth printer paired without locking the till', async ({
  till,
  restaurant: { sql, restaurantId },
  skipTime,
}) => {
  const { page } = till;
  await openPrinting(till);
  // By then the page has the website's logo.
  await skipTime(15_000);

  await test.step('the logo is shared at once', async () => {
    async function choose(buffer: Buffer) {
      // Listening starts before the tap, or the chooser could open unnoticed.
      const opened = page.waitForEvent('filechooser');
      // Until the website's logo has come the button reads "Choose", and is about to move down.
      await press(page, 'Change receipt logo');
      await (await opened).setFiles({ name: 'logo.png', mimeType: 'image/png', buffer });
    }
    // The name and MIME type claim a PNG while the bytes begin like a GIF, so a check of the
    // declared type alone would let this through.
    await choose(Buffer.from('GIF89a'));
    await expectText(page, 'Choose a PNG or JPG logo.');
    await choose(Buffer.from(ONE_PIXEL_PNG, 'base64'));
    await expectText(page, 'Custom receipt logo');
    const stored = () =>
      sql.value(
        `select value ->> 'logo' from pos_receipt_settings where restaurant_id = $1 and key = 'logo'`,
        [restaurantId],
      );
    // The stored logo has to contain the very base64 text that was uploaded, so the image may not
    // be re-encoded on the way.
    await expect.poll(stored).toContain(ONE_PIXEL_PNG);

    await press(page, 'Use website logo');
    await expectText(page, 'Using the website logo');
    const preview = page.getByRole('img', { name: 'Receipt logo preview' });
    // Accepts the website's logo either as inline SVG or as an element whose source mentions svg.
    await expect(preview.locator('svg, [src*="svg"]')).toBeVisible();
  });

  await test.step('the printer connects, and reports its state', async () => {
    await press(page, 'Find your printer', 'Scan for printers', 'Bluetooth');
    // Two prompts come in turn: the permission to use Bluetooth before the scan, then the pairing
    // once a printer is picked.
    await answerAndroid(page, 'Allow');
    await press(page, 'Mobile printer 58');
    await answerAndroid(page, 'Pair');
    // Disconnecting right after the naming lets the test see the saved printer in the other group
    // before it connects again.
    await press(page, 'Save printer name', 'Disconnect');
    await expect(listed(page, 'DISCONNECTED')).toContainText('Printer 1');
    await press(page, 'Connect', 'Close printer 1');
    await expect(listed(page, 'CONNECTED')).toContainText('Bluetooth · 02:00:00:00:58:01');

    // The cover is opened on the simulated device, so the page can learn of it solely from the
    // printer's reply.
    await printerOn(till, 'mobile').set({ coverOpen: true });
    await press(page, 'Print basic text test', 'Send basic text test to Printer 1');
    await expectText(page, /Printer replied: .*cover open/);
  });
});

test('failed jobs are retried, reassigned, cancelled, confirmed and reprinted', async ({
  till,
  restaurant: { restaurantId },
}) => {
  const { page } = till;
  // Each name is its own dedup key, so the five jobs below are distinct and are numbered 1 to 5.
  const print = (name: string) =>
    page.evaluate((it) => korvelSimulator.printers.print(it), ticket(name, { restaurantId, dedupKey: name }));
  // Matching is exact, so job 1 cannot be confused with a job 10.
  const job = (id: number) => button(page, `Print job ${id}`);
  /** Waits for the job to leave the list, since that moves the rows below it. */
  async function resolve(id: number, ...buttons: string[]) {
    await press(page, ...buttons);
    await expect(job(id)).toBeHidden();
  }
  const counter = await connectPrinter(till);
  // A partial write puts something on paper, which is why job 1 asks for a check of the paper and
  // is not simply offered for retry.
  await counter.set({ fault: 'partial' });
  await print('Torn');
  await counter.set({ fault: 'not-sent' });
  // Awaited one by one to fix the numbers: Retried is 2, Moved 3, Cancelled 4 and Swept 5.
  for (const name of ['Retried', 'Moved', 'Cancelled', 'Swept']) await print(name);
  await counter.set({ fault: 'none' });

  await openPrinting(till);
  await tab(page, 'Needs attention').tap();
  await expect(job(1)).toContainText('Check paper');
  await press(page, 'Print job 1', 'Create reprint');
  await page.getByRole('textbox', { name: 'Reprint reason' }).fill('Half a ticket');
  await press(page, 'Print labelled copy', 'Print copy');
  // The reprint is a job of its own, the sixth, and leaves job 1 open until it is confirmed.
  await expectText(page, 'Sent to printer · #6.');
  await resolve(1, 'Confirm paper printed');
  await resolve(2, 'Print job 2', 'Send / retry');
  await resolve(4, 'Print job 4', 'Cancel job');
  // The slice drops the torn ticket. The s flag lets the pattern run across the line breaks of the
  // reprint.
  expect((await counter.printed()).slice(1)).toEqual([
    expect.stringMatching(/REPRINT.*Reason: Half a ticket.*Torn/s),
    expect.stringContaining('Retried'),
  ]);

  // Job 3 still belongs to the printer being removed, which is what makes the reassignment below
  // necessary.
  await press(page, 'Counter', 'Remove printer');
  await expectText(page, 'No printers saved.');
  const spare = await connectPrinter(till, 'spare');
  await resolve(3, 'Print job 3', 'Use current assignment', 'Send / retry');
  // Jobs 1 to 4 are settled by now, so Swept alone is left to cancel.
  await press(page, 'Cancel all failed prints');
  await expectText(page, '1 blocked print job cancelled.');
  await expectText(page, 'All caught up');
  expect(await spare.printed()).toEqual([expect.stringContaining('Moved')]);
  await tab(page, 'All jobs').tap();
  // Newest first: the reprint 6, then Swept 5, Cancelled 4, Moved 3, Retried 2 and Torn 1. The
  // list must have exactly these six entries in this order.
  await expect(page.getByRole('button', { name: /^Print job \d/ })).toContainText([
    'Sent',
    'Cancelled',
    'Cancelled',
    'Sent',
    'Sent',
    'Printed',
  ]);
});

test('without the native module the page asks for the Android build', async ({ newTill }) => {
  // The storage entry is in place when the till starts, so the app finds the USB module missing
  // from the outset.
  const till = await newTill({ storage: { 'simulator:missing-modules': '["KorvelUsbPrinter"]' } });
  await openPrinting(till);
  await expectText(till.page, 'Install the Korvel build with USB printing to continue.');
  await expectText(till.page, 'No print jobs yet');
  await press(till.page, 'Find your printer', 'Scan for printers', 'Scan USB');
  await expectText(till.page, 'Printer discovery requires the Android Korvel build.');
});
