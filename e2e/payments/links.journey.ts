/*
 * Follows payment links from the till to the customer and back, sent by message or printed as a QR
 * code. The test backend's controls supply the messages, the links and a payment made without a
 * page, while a separate browser page stands in for the customer's phone. The tests then check
 * that a link survives a restart, a lock or a failed request, and that an order changed to cash is
 * neither paid twice nor offered again.
 */
import { orderLine } from '@e2e/support/orders';
import {
  confirmation,
  figure,
  finishPayment,
  kindsOf,
  linkPill,
  methodButton,
  openCharge,
  payCash,
  sendLink,
  storedPayments,
} from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import jsQR from 'jsqr';
import { decodeEscPos } from '@/platform/simulator/printers/decodeEscPos';

test.use({ seed: { only: ['team', 'menu'] } });

/** Reads a QR code off the dots that the printer was sent, with a decoder that has no part in making it. */
function scan(bytes: number[]): string | undefined {
  const bands = decodeEscPos(Uint8Array.from(bytes)).flatMap((step) =>
    step.type === 'dots' ? step.bitmap : [],
  );
  // The first band's width stands for all of them, because the bands are stacked into one image
  // below. Without any dots there is no width, and the result is undefined.
  const width = bands[0]?.width;
  if (!width) return undefined;
  const bits = bands.flatMap((band) => [...band.bits]);
  // Four bytes per dot (red, green, blue, alpha), all 255, start the image as opaque white.
  const pixels = new Uint8ClampedArray(bits.length * 8 * 4).fill(255);
  for (let dot = 0; dot < bits.length * 8; dot++) {
    // Eight dots share a byte, the leftmost in its highest bit. Dot 10 is bit 0x20 of byte 1; if
    // set, pixel bytes 40 to 42 turn black and byte 43, the alpha, stays 255.
    if (bits[dot >> 3]! & (0x80 >> (dot % 8))) pixels.fill(0, dot * 4, dot * 4 + 3);
  }
  // The height is the number of dots divided by the width, which holds only if each row fills
  // whole bytes. jsQR returns null when it finds no code, and that becomes undefined.
  return jsQR(pixels, width, (bits.length * 8) / width)?.data;
}

test('a link is sent and opened, and paid after a restart behind the PIN pad', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  const messages = () => restaurant.control<{ text: string }[]>('outbox', { to: '+447700900456' });
  await openCharge(page, 'Calamari');
  await sendLink(page, '44 7700 900456');
  const url = (await messages())[0]!.text.match(/http\S+/)![0];

  // A page opened from the browser, not from the till's context, gets storage of its own, as
  // another device would have.
  const phone = await page.context().browser()!.newPage();
  await phone.goto(url);
  await expect(page.getByRole('heading', { name: 'Payment link opened' })).toBeVisible();
  await page.getByRole('button', { name: 'Minimize', exact: true }).tap();
  await expect(linkPill(page)).toHaveAccessibleName('Takeaway #1, £8.50, Link Pay, Opened. Open payment');

  await till.restart();
  await till.unlock();
  await expect(linkPill(page)).toBeVisible();
  await expect(orderLine(page, 'Calamari')).toBeHidden();
  // Locked before the customer pays, so the ticket has to print with the PIN pad showing.
  await till.lock();
  await phone.getByRole('button', { name: 'Pay £8.50' }).click();
  await expect(phone.getByRole('status')).toHaveText('Paid. Thank you!');
  await phone.close();
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket']);

  await till.unlock();
  await expect(page.getByRole('group', { name: 'Items' })).toBeVisible();
  await expect(linkPill(page)).toBeHidden();
  // Still one message: neither the restart nor the unlocking sent the link again.
  expect(await messages()).toHaveLength(1);
  expect(await storedPayments(restaurant)).toMatchObject([{ provider: 'stripe', amount: 850 }]);
});

test('a paid link whose details fail to load is tried again, and still prints', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await openCharge(page, 'Calamari');
  await sendLink(page);
  // Set after the link is sent and before it is paid, so that just the loading of the details
  // fails.
  const mend = await till.failRequests('/api/pos/paylink?', { status: 500, json: {} });
  await restaurant.control('pay-link');
  await expect(page.getByText('Payment details could not be loaded.')).toBeVisible();
  await mend();
  await skipTime(5_000);

  await expect(confirmation(page)).toBeVisible();
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket']);
  await finishPayment(page);
  await expect(linkPill(page)).toBeHidden();
});

test('QR pay says that it has no printer, prints on retry, and can be changed to cash', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await openCharge(page, 'Calamari');
  await methodButton(page, 'QR Pay').tap();
  await expect(page.getByText('No printer is connected')).toBeVisible();

  const printer = await connectPrinter(till);
  await page.getByRole('button', { name: 'Retry printing' }).tap();
  await expect(page.getByRole('heading', { name: 'QR code printed' })).toBeVisible();
  expect(kindsOf(await printer.printed())).toEqual(['slip', 'receipt']);
  // The QR code is read from the first write to the printer and must lead to the very link that
  // the backend holds.
  const url = scan((await printer.writes())[0]!);
  expect(await restaurant.control('payment-links')).toMatchObject([{ url }]);

  await page.getByRole('button', { name: 'Change payment method' }).tap();
  await payCash(page, '10');
  await expect(figure(page, 'Total')).toContainText('£8.50');
  await finishPayment(page);
  await expect(linkPill(page)).toBeHidden();
  // The old link is used once more after the order was paid in cash; the stored list must stay a
  // single cash payment.
  await fetch(url!, { method: 'POST' });
  expect(await storedPayments(restaurant)).toMatchObject([{ provider: 'cash' }]);
});

test('an unpaid order whose link was changed to cash is not offered again after a lock', async ({ till }) => {
  const { page } = till;
  await openCharge(page, 'Calamari');
  await methodButton(page, 'Pay later').tap();
  await till.goTo('Expedite');
  await page.getByRole('button', { name: /^Collect payment for unpaid order/ }).tap();
  // A screen reader is kept out of the screen beneath.
  await expect(page.getByRole('tab', { name: 'Expedite' })).toHaveCount(0);
  await sendLink(page);
  await page.getByRole('button', { name: 'Change payment method' }).tap();
  await payCash(page, '10');

  // The payment has not been finished, so the till goes to the background with the charge still
  // open.
  await till.sendToBackground();
  await till.bringToForeground();
  await till.unlock();
  await expect(page.getByRole('heading', { name: 'Create charge' })).toBeHidden();
});
