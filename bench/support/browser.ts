import type { Page } from '@playwright/test';

declare global {
  var reactCommits: number;
  var paintTime: Promise<number>;
}

/** Counts React's commits from the page's next load on. Call it before the app starts, or restart afterwards. */
export async function trackCommits(page: Page): Promise<void> {
  await page.addInitScript(`
    window.reactCommits = 0;
    window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberRoot: () => { window.reactCommits += 1; },
    };`);
}

/** The notice of the unlock renders as it leaves, which a count of the whole app's commits would include. */
export const signInNoticeGone = (page: Page) => page.getByText('Staff login').waitFor({ state: 'hidden' });

/** How often React committed while the action ran. Needs `trackCommits`. */
export async function commitsDuring(page: Page, action: () => Promise<unknown>): Promise<number> {
  const read = () => page.evaluate(() => reactCommits);
  const before = await read();
  if (!before) throw new Error('Commits are not being tracked.');
  await action();
  return (await read()) - before;
}

function watchForPaint(page: Page, isShown: string, from: 'now' | 'lifting') {
  return page.evaluate(`void (window.paintTime = new Promise((resolve, reject) => {
    let start = performance.now();
    AbortSignal.timeout(15000).onabort = () => reject(new Error('It was never shown.'));
    const lifted = (event) => { start = event.timeStamp; };
    addEventListener('pointerup', lifted, true);
    const watch = () => requestAnimationFrame(function check() {
      if (!${isShown}) return requestAnimationFrame(check);
      removeEventListener('pointerup', lifted, true);
      // A message posted from a frame's callback is delivered once that frame has been painted.
      const channel = new MessageChannel();
      channel.port1.onmessage = () => resolve(performance.now() - start);
      channel.port2.postMessage(null);
    });
    if (${from === 'now'}) watch();
    else addEventListener('pointerup', watch, { capture: true, once: true });
  }))`);
}

/**
 * Milliseconds from the finger's lifting (or from the action's start, when there is no touch) to the end of the
 * first frame in which `isShown` holds. `isShown` runs in the page, once a frame, and should be cheap.
 *
 * While frames are being asked for, the browser's remote control holds a touch back until the next one, after it
 * has stamped it: 2 to 18 ms on a blank page. Watching from the lifting on keeps that wait out of a tap's time.
 */
export async function timeToPaint<Argument>(
  page: Page,
  action: () => Promise<unknown>,
  isShown: (argument: Argument) => boolean,
  argument?: Argument,
  watchFrom: 'now' | 'lifting' = 'now',
): Promise<number> {
  await watchForPaint(page, `(${isShown})(${JSON.stringify(argument)})`, watchFrom);
  await action();
  return page.evaluate(() => paintTime);
}

export async function slowCpu(page: Page, times: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: times });
}

/** The script heap after a full collection. */
export async function heapMegabytes(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 2 ** 20;
}
