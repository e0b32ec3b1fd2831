/*
 * Drives the print engine from inside the running app: documents go straight to the simulator's
 * printers, and the outcome is read from the job state, the simulated paper and the Printers
 * panel. The three steps share one till and one counter printer, so its printouts pile up in order
 * and later steps skip those before them. Reordering the steps would break the job number, the
 * slices and the expected counts.
 */
import { connectPrinter, printerOn } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { userButton } from '@e2e/support/till';
import { expect, type Page } from '@playwright/test';
import { kitchenDocument } from '@/printing/model/documents/orderDocuments';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { sampleOrder, samplePayment, ticket } from '@/printing/testing/sampleOrder';
import { answerAndroid } from './printingPage';

test.use({ seed: { only: ['team'] } });

/**
 * Resolves with the state the job ends up in, so a caller that must act while the job is pending
 * has to hold the promise instead of awaiting it.
 */
const print = (page: Page, document: PrintDocument) =>
  page.evaluate(async (it) => (await korvelSimulator.printers.print(it)).state, document);

async function openPrinters(page: Page) {
  await page.getByRole('button', { name: 'Simulator' }).click();
  await page.getByRole('button', { name: 'Printers' }).click();
  return page.getByRole('region', { name: 'Printers' });
}

/** The share of black dots on a piece of the panel's paper. */
function inkShare(paper: HTMLCanvasElement): number {
  const { data } = paper.getContext('2d')!.getImageData(0, 0, paper.width, paper.height);
  // Image data holds four values a pixel, and index % 4 === 3 picks the alpha. A dot counts as ink
  // when it is not fully transparent, whatever its colour.
  return data.filter((value, index) => index % 4 === 3 && value > 0).length / (data.length / 4);
}

test('tickets reach the paper past Android’s prompt, at both widths, and never twice after a restart', async ({
  till,
  restaurant: { restaurantId },
}) => {
  const { page } = till;
  const counter = printerOn(till);
  const panel = await openPrinters(page);
  // The name doubles as the dedup key, so printing the same name twice asks for the same ticket
  // again.
  const named = (name: string) => ticket(name, { restaurantId, dedupKey: name });

  await test.step('a printer that is plugged in again prints after a prompt that does not lock the till', async () => {
    await panel.getByRole('button', { name: 'Set it up in the app' }).click();
    await expect(panel.getByRole('button', { name: 'Set it up in the app' })).toBeEnabled();
    await panel.getByLabel('Plugged in').uncheck();
    expect(await print(page, named('Soup'))).toBe('blocked');

    await panel.getByLabel('Plugged in').check();
    // Not awaited yet, because the job waits for the prompt that the next line answers.
    const retry = print(page, named('Soup'));
    await answerAndroid(page, 'OK');
    expect(await retry).toBe('sent');
    // One printout numbered 1: the blocked attempt left nothing on paper, and the retry did not
    // take a new number.
    expect(await counter.printed()).toEqual(['Soup\nPrint job: 1']);
    await expect(userButton(page)).toBeVisible();
  });

  await test.step('a kitchen ticket is rasterised for each paper width, and shows on the roll', async () => {
    await connectPrinter(till, 'terrace');
    expect(await print(page, kitchenDocument(sampleOrder({ restaurantId }), samplePayment))).toBe('sent');
    expect((await counter.printouts()).slice(1)).toMatchObject([
      { cut: true, text: expect.stringContaining('2 Burger meal  £35.80') },
    ]);
    for (const [name, dots] of [
      ['counter', '576'],
      ['terrace', '384'],
    ] as const) {
      await panel.getByRole('combobox', { name: 'Printer' }).selectOption(name);
      const paper = panel.getByRole('img', { name: /DELIVERY #12/ });
      await expect(paper).toHaveAttribute('width', dots);
      // The function is serialised and run in the browser, so it may not use variables from
      // outside its own body.
      const ink = await paper.evaluate(inkShare);
      expect(ink).toBeGreaterThan(0.08);
      expect(ink).toBeLessThan(0.3);
    }
  });

  await test.step('a restart in the middle of a write leaves half a ticket, which is not sent again', async () => {
    await counter.set({ fault: 'stall' });
    // With void the evaluation returns at once. Awaiting the stalled job here would hang the test.
    await page.evaluate((it) => void korvelSimulator.printers.print(it), named('Stew'));
    // Soup, the kitchen ticket and the begun Stew make three.
    await expect.poll(counter.printed).toHaveLength(3);

    await till.restart();
    await counter.set({ fault: 'none' });
    expect(await print(page, named('Stew'))).toBe('unknown');
    // The array must match in length too, so a second Stew on the roll would fail here.
    expect((await counter.printouts()).slice(2)).toMatchObject([{ complete: false, cut: false }]);
  });
});
