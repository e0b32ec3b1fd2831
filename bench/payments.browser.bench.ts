import { finishPayment, methodButton, openCharge } from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { timeToPaint } from './support/browser';
import { figuresOf, median } from './support/figures';

const report = figuresOf('Payments');
const PAYMENTS = 5;

test.use({ seed: { only: ['team', 'menu'] } });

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

    const answered = page.waitForEvent('requestfinished', (request) =>
      request.url().includes('complete_pos_cash'),
    );
    const total = await timeToPaint(
      page,
      () => page.getByRole('button', { name: 'Done' }).tap(),
      isConfirmed,
    );
    samples.push(total - (await answered).timing().responseEnd);
    await finishPayment(page);
  }
  report('Done to confirmation, beyond the round trip', median(samples), { budget: 100, unit: 'ms' });
});
