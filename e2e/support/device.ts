import { setTimeout } from 'node:timers/promises';
import type { Page, Route } from '@playwright/test';
import { deferred } from '@/lib/deferred';
import type {} from '@/platform/simulator/tablet';

export type Device = ReturnType<typeof deviceOf>;

/** The local backend speaks plain HTTP, whatever address a device knows it by. */
export const sendOn = (route: Route) =>
  route.fetch({
    url: route
      .request()
      .url()
      .replace(/^https:/, 'http:'),
  });

/** One tablet: its page, and what can happen to it. */
export function deviceOf(page: Page, appUrl: string) {
  /** Hands the requests whose address holds the text to the handler, until the returned function is called. */
  async function intercept(addressPart: string, handle: (route: Route) => unknown, times?: number) {
    const matches = (url: URL) => url.href.includes(addressPart);
    await page.route(matches, handle, { times });
    return () => page.unroute(matches, handle);
  }

  async function start() {
    await page.goto(appUrl);
    await page.waitForFunction(() => globalThis.korvelSimulator?.tablet);
  }

  return {
    page,
    start,
    /** As after a power cut: what was stored remains, the rest is gone. */
    restart: start,
    goOffline: () => page.evaluate(() => korvelSimulator.tablet.setNetworkCut(true)),
    /** The app finds out with its next request or probe, within four seconds. */
    goOnline: () => page.evaluate(() => korvelSimulator.tablet.setNetworkCut(false)),
    sendToBackground: () => page.evaluate(() => korvelSimulator.tablet.setBackground(true)),
    bringToForeground: () => page.evaluate(() => korvelSimulator.tablet.setBackground(false)),
    pressBack: () => page.evaluate(() => korvelSimulator.tablet.pressBack()),

    /** The next such request reaches the backend and takes effect, but its answer never arrives. */
    async loseNextAnswer(addressPart: string) {
      const lost = deferred();
      await intercept(
        addressPart,
        async (route) => {
          await sendOn(route);
          await route.abort();
          lost.resolve();
        },
        1,
      );
      return { lost: lost.promise };
    },

    /** Such requests never reach the backend, or get the given answer, until the returned function is called. */
    failRequests: (addressPart: string, answer?: Parameters<Route['fulfill']>[0]) =>
      intercept(addressPart, (route) => (answer ? route.fulfill(answer) : route.abort())),

    /** The next such request takes effect at once; its answer arrives when `release` is called. */
    async holdNextAnswer(addressPart: string) {
      const held = deferred();
      const released = deferred();
      await intercept(
        addressPart,
        async (route) => {
          const response = await sendOn(route);
          held.resolve();
          await released.promise;
          await route.fulfill({ response });
        },
        1,
      );
      return { held: held.promise, release: released.resolve };
    },

    /** From now on such answers take as long as on bad Wi-Fi, or these times in turn. */
    slowDown(addressPart = '/rest/v1/', ...answersMs: number[]) {
      let answers = 0;
      return intercept(addressPart, async (route) => {
        await setTimeout(answersMs[answers++ % answersMs.length] ?? 300 + Math.random() * 1_200);
        await route.continue().catch(() => undefined);
      });
    },

    /** A list that grows with the body of each such request from now on. */
    recordRequests(addressPart: string): unknown[] {
      const bodies: unknown[] = [];
      page.on('request', (request) => {
        if (request.url().includes(addressPart)) bodies.push(request.postDataJSON());
      });
      return bodies;
    },
  };
}
