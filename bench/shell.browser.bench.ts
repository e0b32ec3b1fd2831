import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { test } from '@e2e/support/test';
import type { ScreenLabel } from '@e2e/support/till';
import type { Page } from '@playwright/test';
import { expo, WEB_BUILD } from '../scripts/lib/expo';
import { ROOT } from '../scripts/lib/run.mjs';
import { timeToPaint } from './support/browser';
import { figuresOf, median, percentile } from './support/figures';

const report = figuresOf('Shell');

/** Served beside the app, by the same server and with the same caching. */
async function buildEmptyPage() {
  const output = join(ROOT, '.build/empty-page');
  await expo(['export', '--platform', 'web', '--output-dir', output], { cwd: join(ROOT, 'bench/emptyPage') });
  cpSync(join(output, '_expo'), join(WEB_BUILD, '_expo'), { recursive: true });
  cpSync(join(output, 'index.html'), join(WEB_BUILD, 'empty.html'));
}

/** From the start of the navigation to the frame that shows the last heading of a start. */
async function startMs(page: Page, url: string): Promise<number> {
  await page.goto(url);
  return page.evaluate(() => paintTime);
}

test('restart to the PIN pad', async ({ restaurant, newTill }) => {
  await buildEmptyPage();
  const { page } = await newTill({ locked: true });
  await page.addInitScript(`window.paintTime = new Promise((resolve) => requestAnimationFrame(function check() {
    if (/locked|Empty page/.test(document.querySelector('h1')?.textContent)) resolve(performance.now());
    else requestAnimationFrame(check);
  }))`);

  const app: number[] = [];
  const empty: number[] = [];
  for (let run = 0; run < 11; run++) {
    app.push(await startMs(page, restaurant.url));
    empty.push(await startMs(page, `${restaurant.url}/empty.html`));
  }
  report('Start of an empty page', median(empty), { unit: 'ms' });
  report('Restart to the PIN pad', median(app), { unit: 'ms' });
  report('Restart to the PIN pad, against the empty page', median(app) / median(empty), {
    budget: 2,
    unit: '×',
  });
});

/** Each screen with its layer's place in the shell. */
const SCREENS: [ScreenLabel, layer: number][] = [
  ['Restaurant', 4],
  ['Expedite', 3],
  ['Reservations', 4],
  ['Transactions', 2],
  ['Settings', 1],
  ['Order taking', 0],
];

const isOnView = (layer: number) =>
  document.querySelector('[data-testid="main-screens"]')?.children[layer]?.hasAttribute('aria-hidden') ===
  false;

/** Staff look at a screen before they leave it; by then its loads and the highlight's slide have ended. */
const GLANCE_MS = 600;

async function timeSwitch(page: Page, label: ScreenLabel, layer: number): Promise<number> {
  await page.waitForTimeout(GLANCE_MS);
  // Found beforehand: a search by role runs in the page, and would be timed with the switch.
  const tab = await page.getByRole('tab', { name: label, exact: true }).last().boundingBox();
  if (!tab) throw new Error(`There is no "${label}" tab.`);
  const tap = () => page.touchscreen.tap(tab.x + tab.width / 2, tab.y + tab.height / 2);
  return timeToPaint(page, tap, isOnView, layer, 'lifting');
}

test('switching between mounted screens', async ({ till: { page, goTo } }) => {
  await goTo('Restaurant');
  await page.locator('canvas').first().waitFor();
  for (const [label] of SCREENS) await goTo(label);

  const samples = new Map<ScreenLabel, number[]>(SCREENS.map(([label]) => [label, []]));
  for (let round = 0; round < 7; round++) {
    for (const [label, layer] of SCREENS) samples.get(label)?.push(await timeSwitch(page, label, layer));
  }
  for (const [label, times] of samples) report(`Switch to ${label}, median`, median(times), { unit: 'ms' });
  const all = [...samples.values()].flat();
  report('Switch between mounted screens, p95', percentile(all, 95), { budget: 50, unit: 'ms' });
});
