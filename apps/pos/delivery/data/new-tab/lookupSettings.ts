import { errorMessage } from '@/lib/errors';
import { createLatestRequest } from '@/lib/latestRequest';
import { storeEffect } from '@/lib/storeEffect';
import { deliveryAddressLookupSettings, deliveryPlacesOrigin } from '../deliveryPlaces';
import type { FormContext } from './newTabState';

/** How this restaurant looks up addresses, and from where. The settings load when the delivery panel comes up. */
export function createLookupSettings({ restaurantId, store, patch }: FormContext) {
  const loads = createLatestRequest();
  let request: Promise<unknown> | undefined;

  function load() {
    const signal = loads.begin();
    patch({ settings: null, settingsError: '' });
    const answer = deliveryAddressLookupSettings(restaurantId, signal);
    request = answer;
    answer.then(
      (settings) => signal.aborted || patch({ settings }),
      (error: unknown) =>
        signal.aborted ||
        patch({ settingsError: errorMessage(error, 'Delivery lookup settings could not be loaded.') }),
    );
  }

  return {
    /** Shares the request that is under way or done. One that failed is made afresh, for the next attempt. */
    async loaded(signal: AbortSignal) {
      try {
        await request;
      } catch (error) {
        if (!signal.aborted) load();
        throw error;
      }
    },

    start() {
      const read = new AbortController();
      void deliveryPlacesOrigin(restaurantId, read.signal).then((origin) => origin && patch({ origin }));
      const stop = storeEffect(
        store,
        ({ panel }) => [panel],
        ({ panel }) => {
          if (panel === 'delivery') load();
          return loads.cancel;
        },
      );
      return () => {
        read.abort();
        stop();
      };
    },
  };
}
