/*
 * Watches the printing page for needless work, at rest and while a receipt style is edited. The
 * first test counts React's commits over ten quiet seconds, the second counts frame navigations
 * during ten changes of preset and times each change up to the painted preview. Both connect a
 * printer before they open the page.
 */
import { openPrinting, press, receiptPreview, startStyle, tab } from '@e2e/printing/printingPage';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import { commitsDuring, timeToPaint, trackCommits } from './support/browser';
import { figuresOf, median } from './support/figures';

const report = figuresOf('Printing page');

test('idle polls of printers and jobs', async ({ newTill }) => {
  // The hook must be in place before the app loads, since it takes effect with the page's next
  // load.
  const till = await newTill({ beforeStart: ({ page }) => trackCommits(page) });
  const { page } = till;
  await connectPrinter(till);
  await openPrinting(till);
  await press(page, 'Print basic text test', 'Send basic text test to Counter', 'Close printer selection');
  // Until the unlock's notice has gone.
  await expect(page.getByText('Staff login')).toHaveCount(0, { timeout: 10_000 });
  await page.waitForTimeout(1_000);

  const commits = await commitsDuring(page, () => page.waitForTimeout(10_000));
  report('Redraws in three idle polls', commits, { budget: 0, unit: 'count' });
});

/**
 * Reads the font inside the preview's iframe, which works because the page may reach that
 * document. `wanted` comes in as an argument because the function's source runs in the browser.
 */
const isMonospaced = (wanted: boolean) => {
  const sheet = document.querySelector('iframe')?.contentDocument?.body;
  return Boolean(sheet && getComputedStyle(sheet).fontFamily.includes('Mono')) === wanted;
};

test('changes in the receipt editor', async ({ till }) => {
  const { page } = till;
  await connectPrinter(till);
  await openPrinting(till);
  await startStyle(page, 'Counter', 'Kitchen ticket');
  let reloads = 0;
  page.on('framenavigated', () => reloads++);

  const samples: number[] = [];
  for (let change = 0; change < 10; change++) {
    // Alternates the two presets so that each tap changes the font. Tapping the same one twice
    // would satisfy the check at the first frame, before anything was redrawn.
    const mono = change % 2 === 0;
    samples.push(
      await timeToPaint(page, () => tab(page, mono ? 'Preset 3' : 'Preset 1').tap(), isMonospaced, mono),
    );
  }
  await expect(receiptPreview(page)).toContainText('Baklava');
  report('Reloads of the preview in ten changes', reloads, { budget: 0, unit: 'count' });
  report('Preset to updated preview', median(samples), { unit: 'ms' });
});
