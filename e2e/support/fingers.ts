import { setTimeout } from 'node:timers/promises';
import type { Locator, Page } from '@playwright/test';

/** The app takes a finger that comes down again any sooner for one that bounces. */
const LIFTED_MS = 200;

const lastTaps = new WeakMap<Page, number>();

/** From now on the taps of every journey are as far apart as those of a quick person. */
export function tapLikeAPerson(page: Page): void {
  const locators: Locator = Object.getPrototypeOf(page.locator('body'));
  const { tap } = locators;
  if (tap.name !== 'tap') return;
  locators.tap = async function pacedTap(options) {
    await setTimeout((lastTaps.get(this.page()) ?? 0) + LIFTED_MS - Date.now());
    await tap.call(this, options);
    lastTaps.set(this.page(), Date.now());
  };
}

export interface Point {
  x: number;
  y: number;
}

export async function centreOf(target: Locator): Promise<Point> {
  // Hovering waits until the element is shown, still and uncovered.
  await target.hover({ trial: true });
  const box = (await target.boundingBox())!;
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

const nextFrame = (page: Page) => page.evaluate(() => new Promise(requestAnimationFrame));

export const tapAt = (page: Page, { x, y }: Point) => page.touchscreen.tap(x, y);

/** Each tap is stamped `gapMs` after the one before, so that they stay as quick on a loaded machine. */
export async function tapQuickly(page: Page, gapMs: number, ...points: Point[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const start = Date.now();
  const taps = points.map(async (point, index) => {
    const stampMs = start + index * gapMs;
    await page.waitForTimeout(index * gapMs);
    const send = (type: 'touchStart' | 'touchEnd', touchPoints: Point[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: stampMs / 1000 });
    await Promise.all([send('touchStart', [point]), send('touchEnd', [])]);
  });
  await Promise.all(taps);
  lastTaps.set(page, Date.now());
  await session.detach();
}

/** A finger that bounces presses twice, and never on quite the same point. Whoever presses twice is slower. */
export async function bounceOn(target: Locator, gapMs = 120): Promise<void> {
  const { x, y } = await centreOf(target);
  await tapQuickly(target.page(), gapMs, { x, y }, { x: x + 4, y: y - 3 });
}

/** Puts one finger or more on the glass, as real touch input. */
export async function touch(page: Page, ...start: Point[]) {
  const session = await page.context().newCDPSession(page);
  let fingers = start;
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map((at, id) => ({ ...at, id })) });

  await send('touchStart', fingers);
  return {
    async moveTo(targets: Point[], steps = 10) {
      for (let step = 1; step <= steps; step++) {
        const between = (from: number, to: number) => from + ((to - from) * step) / steps;
        await send(
          'touchMove',
          fingers.map(({ x, y }, id) => ({ x: between(x, targets[id]!.x), y: between(y, targets[id]!.y) })),
        );
        await nextFrame(page);
      }
      fingers = targets;
    },
    async add(point: Point) {
      fingers = [...fingers, point];
      await send('touchStart', fingers);
    },
    async lift() {
      await send('touchEnd', []);
      await session.detach();
    },
  };
}

export async function swipe(page: Page, from: Point, by: Partial<Point>, steps?: number): Promise<void> {
  const finger = await touch(page, from);
  await finger.moveTo([{ x: from.x + (by.x ?? 0), y: from.y + (by.y ?? 0) }], steps);
  await finger.lift();
}

/** Keeps a finger on the target until the result of the long press shows. */
export async function longPress(target: Locator, result: Locator): Promise<void> {
  const finger = await touch(target.page(), await centreOf(target));
  await result.waitFor();
  await finger.lift();
}
