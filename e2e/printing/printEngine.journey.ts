import { connectPrinter, printerOn } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';
import { kitchenDocument } from '@/printing/model/documents/orderDocuments';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { sampleOrder, samplePayment, ticket } from '@/printing/testing/sampleOrder';

test.use({ seed: { only: ['team'] } });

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
  return data.filter((value, index) => index % 4 === 3 && value > 0).length / (data.length / 4);
}

test('a kitchen ticket is rasterised for each paper width, and shows on the roll', async ({
  till,
  restaurant,
}) => {
  const counter = await connectPrinter(till);
  await connectPrinter(till, 'terrace');
  const order = sampleOrder({ restaurantId: restaurant.restaurantId });
  expect(await print(till.page, kitchenDocument(order, samplePayment))).toBe('sent');
  expect(await counter.printouts()).toMatchObject([
    { cut: true, text: expect.stringContaining('2 Burger meal  £35.80') },
  ]);

  const panel = await openPrinters(till.page);
  for (const [name, dots] of [
    ['counter', '576'],
    ['terrace', '384'],
  ] as const) {
    await panel.getByRole('combobox', { name: 'Printer' }).selectOption(name);
    const paper = panel.getByRole('img', { name: /DELIVERY #12/ });
    await expect(paper).toHaveAttribute('width', dots);
    const ink = await paper.evaluate(inkShare);
    expect(ink).toBeGreaterThan(0.08);
    expect(ink).toBeLessThan(0.3);
  }
});

test('a printer that is plugged in again prints after Android’s prompt, which does not lock the till', async ({
  till,
  restaurant: { restaurantId },
}) => {
  const { page } = till;
  const panel = await openPrinters(page);
  await panel.getByRole('button', { name: 'Set it up in the app' }).click();
  await expect(panel.getByRole('button', { name: 'Set it up in the app' })).toBeEnabled();
  await panel.getByLabel('Plugged in').uncheck();
  expect(await print(page, ticket('Soup', { restaurantId }))).toBe('blocked');

  await panel.getByLabel('Plugged in').check();
  const retry = print(page, ticket('Soup', { restaurantId }));
  await page.getByRole('alertdialog', { name: 'Android' }).getByRole('button', { name: 'OK' }).click();
  expect(await retry).toBe('sent');
  expect(await printerOn(till).printed()).toEqual(['Soup\nPrint job: 1']);
  await expect(page.getByRole('button', { name: /lock POS/ })).toBeVisible();
});

test('a restart in the middle of a write leaves half a ticket, which is not sent again', async ({
  till,
  restaurant: { restaurantId },
}) => {
  const printer = await connectPrinter(till);
  await printer.set({ fault: 'stall' });
  await till.page.evaluate((it) => void korvelSimulator.printers.print(it), ticket('Soup', { restaurantId }));
  await expect.poll(printer.printed).toHaveLength(1);

  await till.restart();
  await printer.set({ fault: 'none' });
  expect(await print(till.page, ticket('Soup', { restaurantId }))).toBe('unknown');
  expect(await printer.printouts()).toMatchObject([{ complete: false, cut: false }]);
});
