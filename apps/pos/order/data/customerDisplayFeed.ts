import { foregroundTask } from '@/backend/foregroundTask';
import type { Unsubscribe } from '@/lib/listeners';
import { optionalNativeModule } from '@/platform/nativeModules';
import { onLogoDownloaded, receiptLogo } from '@/printing/data/settings/receiptBranding';
import { endProblem, tellOfProblem } from '@/ui/notices/recurringProblems';
import {
  setCustomerLogo,
  setCustomerRestaurant,
  subscribeCustomerDisplayErrors,
} from './customerDisplayStore';

const TITLE = 'Customer display';
const LOGO_REFRESH_MS = 60_000;
const UPDATE_FAILED =
  'The customer screen could not be updated. Restart Korvel and check the display settings.';

export interface CustomerDisplayModule {
  setLogo(logo: string | null): Promise<void>;
  addListener(event: 'onDisplayError', listener: (event: { message: string }) => void): { remove(): void };
}

const display = optionalNativeModule<CustomerDisplayModule>('KorvelCustomerDisplay');

/** Keeps the second screen's logo current, and tells staff of each of its failures once. */
export function feedCustomerDisplay(restaurantId: string | null): Unsubscribe {
  setCustomerRestaurant(restaurantId);
  if (!display) return () => {};
  let isAlive = true;
  const report = (message: string) => {
    if (isAlive) tellOfProblem(TITLE, message, { size: 'large' });
  };

  const stopHearingScreen = subscribeCustomerDisplayErrors(report);
  const nativeErrors = display.addListener('onDisplayError', ({ message }) => report(message));
  const cleared = display.setLogo(null).catch(() => report(UPDATE_FAILED));

  const logoRefresh = foregroundTask(async (signal) => {
    try {
      await cleared;
      const logo = restaurantId ? await receiptLogo(restaurantId) : null;
      if (!signal.aborted) await display.setLogo(logo);
      if (!signal.aborted && restaurantId) setCustomerLogo(restaurantId, logo);
    } catch {
      report(UPDATE_FAILED);
    }
  }, LOGO_REFRESH_MS);
  logoRefresh.start();
  // A new device has no logo at first, and would show a blank screen until the next refresh.
  const stopHearingLogo = onLogoDownloaded(logoRefresh.start);

  return () => {
    isAlive = false;
    endProblem(TITLE);
    setCustomerRestaurant(null);
    logoRefresh.stop();
    stopHearingLogo();
    nativeErrors.remove();
    stopHearingScreen();
    display.setLogo(null).catch(() => undefined);
  };
}
