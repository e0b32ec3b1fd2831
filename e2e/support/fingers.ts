import type { Locator, Page } from '@playwright/test';
import { untilFreshAt } from './patience';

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

export async function tapAt(page: Page, point: Point): Promise<void> {
  await untilFreshAt(page, point);
  await page.touchscreen.tap(point.x, point.y);
}

/**
 * Quick taps that wait for nothing. They stay as quick on a loaded machine: each is stamped `gapMs` after the one
 * before, and those of one call are sent together.
 */
export async function hastyFinger(page: Page, from: Point, gapMs: number) {
  await untilFreshAt(page, from);
  const session = await page.context().newCDPSession(page);
  let stampMs = Infinity;
  let isDown = false;
  const send = (type: 'touchStart' | 'touchEnd', touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: stampMs / 1000 });

  async function lift() {
    if (!isDown) return;
    isDown = false;
    await send('touchEnd', []);
  }
  function land(point: Point) {
    const lifted = lift();
    isDown = true;
    stampMs = Math.min(Date.now(), stampMs + gapMs);
    return Promise.all([lifted, send('touchStart', [point])]);
  }
  return {
    tap: (...points: Point[]) => Promise.all([...points.map(land), lift()]),
    /** Stays down on the last point, so that no pause arises while the journey takes a look. */
    tapAndStay: (...points: Point[]) => Promise.all(points.map(land)),
    lift,
  };
}

/** Two fingers come down side by side, spread a little and lift, all in less time than a tap may take. */
export async function quickPinch(page: Page, { x, y }: Point): Promise<void> {
  const apart = (by: number) => [-by, by].map((offset) => ({ x: x + offset, y }));
  await untilFreshAt(page, { x, y });
  const session = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map((at, id) => ({ ...at, id })) });
  // Sent together: on a loaded machine, waiting for each would make it a slow one.
  await Promise.all([send('touchStart', apart(8)), send('touchMove', apart(11)), send('touchEnd', [])]);
}

/** Puts one finger or more on the glass, as real touch input. */
export async function touch(page: Page, ...start: Point[]) {
  await untilFreshAt(page, start[0]!);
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
