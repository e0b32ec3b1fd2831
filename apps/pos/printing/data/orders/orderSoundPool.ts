import type { LoadSound } from '@/platform/audio';
import { createSoundPool } from '@/platform/soundPool';

/** So many orders can sound at once; a further one is silent. */
const VOICES = 4;

export type OrderSoundPool = ReturnType<typeof createOrderSoundPool>;

export function createOrderSoundPool(load: () => ReturnType<LoadSound>, onError: (message: string) => void) {
  return createSoundPool(load, VOICES, (failed) =>
    onError(`Online order sound could not be ${failed}. Printing continues normally.`),
  );
}
