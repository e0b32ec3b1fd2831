import { foregroundTask } from '@/backend/foregroundTask';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore } from '@/lib/store';
import { pickImage } from '@/platform/imagePicker';
import { duringSystemDialog } from '@/session/data/systemDialogs';
import { type ReceiptBranding, receiptBranding, saveReceiptLogo } from '../settings/receiptBranding';

const REFRESH_MS = 15_000;
const UNKNOWN = { logo: null as string | null, custom: false, offline: false };

/** The type is read from the file's first bytes, since its name may say anything. */
function logoDataUrl(base64: string | null): string {
  if (!base64) throw new Error('This image could not be read. Choose a PNG or JPG.');
  if (base64.startsWith('iVBORw0KGgo')) return `data:image/png;base64,${base64}`;
  if (base64.startsWith('/9j/')) return `data:image/jpeg;base64,${base64}`;
  throw new Error('Choose a PNG or JPG logo.');
}

/** The location's receipt logo, and the two ways of changing it. */
export function createLogoChoice(restaurantId: string) {
  const store = createStore(UNKNOWN);
  const show = ({ logo, custom }: ReceiptBranding) => patchStore(store, { logo, custom, offline: false });

  function watch(): Unsubscribe {
    // The first read is of the device's own copy, so that the page never waits for the network.
    let hasLocalCopy = false;
    store.set(UNKNOWN);
    const poll = foregroundTask(async (signal) => {
      const branding = await receiptBranding(restaurantId, hasLocalCopy).catch(() => null);
      if (signal.aborted) return;
      if (!branding) return patchStore(store, { offline: true });
      hasLocalCopy = true;
      show(branding);
    }, REFRESH_MS);
    poll.start();
    return poll.stop;
  }

  async function chooseFromLibrary() {
    const image = await duringSystemDialog(pickImage);
    if (image) show(await saveReceiptLogo(restaurantId, logoDataUrl(image.base64)));
  }

  const backToWebsiteLogo = async () => show(await saveReceiptLogo(restaurantId, null));

  return { store, watch, chooseFromLibrary, backToWebsiteLogo };
}
