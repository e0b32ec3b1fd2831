import type { Locator, Page } from '@playwright/test';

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
