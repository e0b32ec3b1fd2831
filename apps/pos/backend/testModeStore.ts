import { createListeners, joined, type Unsubscribe } from '@/lib/listeners';
import { keyValue } from '@/platform/keyValue';
import { keepTrying } from './keepTrying';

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

/** Tells the mode once it has been read, and whenever staff switch it. */
export function followTestMode(
  restaurantId: string,
  onMode: (isTest: boolean) => void,
  onFailure: () => void = () => undefined,
): Unsubscribe {
  const reading = new AbortController();
  const stopFollowingSaves = subscribeTestMode((savedId, isTest) => {
    if (savedId !== restaurantId) return;
    reading.abort();
    onMode(isTest);
  });
  const read = async () => onMode(await loadTestMode(restaurantId, reading.signal));
  keepTrying(read, reading.signal, onFailure);
  return joined([() => reading.abort(), stopFollowingSaves]);
}
