import type { RestaurantOptions } from '@local-backend/seed/seedRestaurant';
import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { openRegister, type RegisterOptions } from '@local-backend/testing/openRegister';
import { type BrowserContext, test as base, expect } from '@playwright/test';
import { WEB_BUILD } from '../../scripts/lib/expo';
import { type Device, deviceOf, sendOn } from './device';
import { installDeviceClock } from './deviceClock';
import { tapLikeAPerson } from './fingers';
import { type Till, tillOf, tillStorage } from './till';

process.env.KORVEL_WEB_BUILD = WEB_BUILD;

/** A Friday lunchtime in London. It lies in the past, so that to a device its tokens never look expired. */
export const JOURNEY_START = '2026-06-12T12:30:00+01:00';

export interface DeviceOptions {
  /** What the tablet has in its storage when it is first switched on. */
  storage?: Record<string, string>;
  viewport?: { width: number; height: number };
  /** Reaches the backend under an HTTPS address, as a tablet does. Realtime does not get through. */
  https?: boolean;
  /** Runs before the app first starts, to intercept its requests, say. */
  beforeStart?(device: Device): unknown;
}

interface TillOptions extends DeviceOptions, Omit<RegisterOptions, 'deviceId'> {
  /** Stay at the PIN pad. */
  locked?: boolean;
}

interface World {
  /** Set with `test.use`. */
  seed: RestaurantOptions;
  /** Off in journeys unless set with `test.use`: without a graphics card, blur doubles a tap's time. */
  blur: boolean;
  /** This test's own restaurant. */
  restaurant: TestRestaurant;
  /** Switches on another tablet. An uncaught error on any of them fails the test. */
  newDevice(options?: DeviceOptions): Promise<Device>;
  /** Switches on another tablet that is signed in and named, with the day open and the manager unlocked. */
  newTill(options?: TillOptions): Promise<Till>;
  /** The first such tablet, "Front counter", on the order screen. */
  till: Till;
  /** Moves the clocks of the restaurant and of every device ahead together. */
  skipTime(ms: number): Promise<void>;
}

function passOnWithoutTls(context: BrowserContext, origin: string) {
  return context.route(`${origin}/**`, (route) =>
    sendOn(route)
      .then((response) => route.fulfill({ response }))
      // A restart abandons the requests that are under way.
      .catch(() => undefined),
  );
}

function turnBlurOff() {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('* { backdrop-filter: none !important }');
  document.adoptedStyleSheets.push(sheet);
}

const openPages = (devices: Device[]) => devices.map(({ page }) => page).filter((page) => !page.isClosed());

export const test = base.extend<World & { devices: Device[] }>({
  seed: [{}, { option: true }],
  blur: [true, { option: true }],

  restaurant: async ({ seed }, use) => use(await createRestaurant({ now: JOURNEY_START, ...seed })),

  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads a fixture's needs from this pattern
  devices: ({}, use) => use([]),

  newDevice: async ({ browser, restaurant, devices, blur }, use, testInfo) => {
    const pageErrors: string[] = [];
    await use(async ({ storage = {}, viewport, https, beforeStart } = {}) => {
      const origin = https ? restaurant.url.replace('http:', 'https:') : restaurant.url;
      const localStorage = Object.entries(storage).map(([name, value]) => ({ name, value }));
      const context = await browser.newContext({
        ...(viewport && { viewport }),
        storageState: { cookies: [], origins: [{ origin, localStorage }] },
      });
      const { now } = await restaurant.advanceClock(0);
      await context.addInitScript(installDeviceClock, Date.parse(now) - Date.now());
      if (!blur) await context.addInitScript(turnBlurOff);
      if (https) await passOnWithoutTls(context, origin);
      const page = await context.newPage();
      tapLikeAPerson(page);
      page.on('pageerror', (error) => pageErrors.push(error.stack ?? error.message));

      const device = deviceOf(page, origin);
      devices.push(device);
      await beforeStart?.(device);
      await device.start();
      return device;
    });

    for (const [index, page] of openPages(devices).entries()) {
      if (testInfo.status !== testInfo.expectedStatus) {
        await page.screenshot({ path: testInfo.outputPath(`device-${index + 1}.png`) });
      }
      await page.unrouteAll({ behavior: 'ignoreErrors' });
    }
    for (const { page } of devices) await page.context().close();
    expect(pageErrors, 'uncaught errors in the app').toEqual([]);
  },

  newTill: ({ restaurant, newDevice }, use) =>
    use(async ({ name, dayOpen, locked, storage, ...options } = {}) => {
      const register = await openRegister(restaurant, {
        deviceId: `pos-${crypto.randomUUID()}`,
        name,
        dayOpen,
      });
      const device = await newDevice({
        ...options,
        storage: { ...tillStorage(restaurant, register), ...storage },
      });
      const till = tillOf(device, register);
      if (!locked) await till.unlock();
      return till;
    }),

  till: async ({ newTill }, use) => use(await newTill()),

  skipTime: ({ restaurant, devices }, use) =>
    use(async (ms) => {
      await restaurant.advanceClock(ms);
      await Promise.all(openPages(devices).map((page) => page.evaluate((by) => skipTime(by), ms)));
    }),
});
