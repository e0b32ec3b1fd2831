import { randomBase36 } from '@/lib/randomText';
import { onceSucceeded } from '@/lib/singleFlight';
import { keyValue } from '@/platform/keyValue';

const newDeviceId = () => `pos-${Date.now().toString(36)}-${randomBase36()}-${randomBase36()}`;

/** An id made once for each installation. It is stored before anyone gets it, so it never changes. */
export function installationId(
  key: string,
  create: () => string = newDeviceId,
  isValid: (id: string) => boolean = Boolean,
): () => Promise<string> {
  return onceSucceeded(async () => {
    const stored = await keyValue.getItem(key);
    if (stored && isValid(stored)) return stored;
    const id = create();
    await keyValue.setItem(key, id);
    return id;
  });
}

export const getPosDeviceId = installationId('korvel.pos-device-id.v1');
