import { createListeners } from '@/lib/listeners';
import { keyValue } from '@/platform/keyValue';

const storageKey = (restaurantId: string) => `korvel.test-mode.v1.${restaurantId}`;
const saves = createListeners<[restaurantId: string, enabled: boolean]>();

/** Whether this device makes and lists test orders at a restaurant. */
export async function loadTestMode(restaurantId: string, signal?: AbortSignal): Promise<boolean> {
  const stored = await keyValue.getItem(storageKey(restaurantId));
  if (signal?.aborted) throw new Error('Test mode loading was cancelled.');
  return stored === 'true';
}

export async function saveTestMode(restaurantId: string, enabled: boolean): Promise<void> {
  await keyValue.setItem(storageKey(restaurantId), String(enabled));
  saves.emit(restaurantId, enabled);
}

/** Hears every save, for every restaurant, changed or not. */
export const subscribeTestMode = saves.add;
