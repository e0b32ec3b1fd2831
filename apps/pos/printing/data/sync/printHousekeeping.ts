import { foregroundTask } from '@/backend/foregroundTask';
import { isPosOffline } from '@/backend/posConnection';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { showNotices } from '@/ui/notices/showNotices';
import { receiptBranding } from '../settings/receiptBranding';
import { subscribeReceiptSettings } from '../settings/receiptSettings';
import { syncPrintErrors } from './syncPrintErrors';
import { syncReceiptSettings } from './syncReceiptSettings';

const SETTINGS_SYNC_MS = 15_000;
const BRANDING_REFRESH_MS = 60_000;
const ERROR_UPLOAD_MS = 30_000;

let lastDelayedLocation: string | null = null;

async function syncSettings(restaurantId: string, signal: AbortSignal) {
  try {
    await syncReceiptSettings(restaurantId, signal);
  } catch (error) {
    console.warn('[Receipt sync]', error);
    // The offline strip tells of an outage. A notice here would take the place of one that answers staff.
    if (signal.aborted || isConnectionError(error) || lastDelayedLocation === restaurantId) return;
    lastDelayedLocation = restaurantId;
    showNotices([
      { kind: 'info', title: 'Receipt sync delayed', message: 'Saved locally. Retrying automatically.' },
    ]);
  }
}

async function refreshBranding(restaurantId: string) {
  if (!isPosOffline()) await receiptBranding(restaurantId, true);
}

/** Keeps the location's receipt settings and logos current, and reports its print errors. */
export function startPrintHousekeeping(restaurantId: string): Unsubscribe {
  let hasChanged = false;
  const settings = foregroundTask(async (signal) => {
    // A change made during a sync may have missed its push, and should not wait for the next turn.
    do {
      hasChanged = false;
      await syncSettings(restaurantId, signal);
    } while (hasChanged);
  }, SETTINGS_SYNC_MS);
  const tasks = [
    settings,
    foregroundTask(() => refreshBranding(restaurantId), BRANDING_REFRESH_MS),
    foregroundTask((signal) => syncPrintErrors(restaurantId, signal), ERROR_UPLOAD_MS),
  ];
  const unsubscribe = subscribeReceiptSettings((changedId) => {
    if (changedId !== restaurantId) return;
    hasChanged = true;
    settings.start();
  });
  for (const task of tasks) task.start();
  return joined([unsubscribe, ...tasks.map((task) => task.stop)]);
}
