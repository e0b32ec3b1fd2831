import { keepTrying } from '@/backend/keepTrying';
import { errorMessage } from '@/lib/errors';
import { joined } from '@/lib/listeners';
import { onceSucceeded } from '@/lib/singleFlight';
import { storeEffect } from '@/lib/storeEffect';
import { deliveryAddressLookupSettings, deliveryPlacesOrigin } from '../deliveryPlaces';
import type { FormContext } from './newTabState';

/** How this restaurant looks up addresses, and from where. The settings load when the delivery panel comes up. */
export function createLookupSettings({ restaurantId, store, patch }: FormContext) {
  let ensureLoaded = async () => {};

  function load(signal: AbortSignal) {
    patch({ settings: null, settingsError: '' });
    ensureLoaded = onceSucceeded(async () => {
      const settings = await deliveryAddressLookupSettings(restaurantId, signal);
      if (!signal.aborted) patch({ settings, settingsError: '' });
    });
    keepTrying(ensureLoaded, signal, (error) =>
      patch({ settingsError: errorMessage(error, 'Delivery lookup settings could not be loaded.') }),
    );
  }

  return {
    /** Shares the request that is under way or done. After a failure it asks afresh. */
    loaded: () => ensureLoaded(),

    start() {
      const read = new AbortController();
      void deliveryPlacesOrigin(restaurantId, read.signal).then((origin) => origin && patch({ origin }));
      return joined([
        () => read.abort(),
        storeEffect(
          store,
          ({ panel }) => [panel],
          ({ panel }, signal): undefined => {
            if (panel === 'delivery') load(signal);
          },
        ),
      ]);
    },
  };
}
