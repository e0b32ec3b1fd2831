import { errorMessage } from '@/lib/errors';
import { storeEffect } from '@/lib/storeEffect';
import type { DeliveryLookupSettings } from '../../model/addressLookup';
import { cursorAt } from '../../model/postcodeEntry';
import { postcodeFromAddress } from '../../model/ukPostcode';
import { locateSavedPlace, locateSavedPostcodeAddress, quotePosDelivery } from '../deliveryPlaces';
import type { FormContext, NewTabState } from './newTabState';

export const FEE_STEP_MINOR = 100;

const quoteProblem = (error: unknown) => errorMessage(error, 'Delivery could not be estimated.');

/** Keeps the fee in step with the address: the one saved with it, or else a quote for its coordinates. */
export function createDeliveryFee({ restaurantId, store, patch }: FormContext) {
  async function locate(address: string, { mode, countryCode }: DeliveryLookupSettings, signal: AbortSignal) {
    const byPostcode = mode === 'postcode';
    patch({ quoteError: '' });
    try {
      const point = byPostcode
        ? await locateSavedPostcodeAddress(restaurantId, address, signal)
        : await locateSavedPlace(address, countryCode, signal);
      if (!signal.aborted) patch({ point });
    } catch (error) {
      if (signal.aborted) return;
      const searchText = byPostcode ? postcodeFromAddress(address) : address;
      const cursor = cursorAt(searchText.length);
      patch({ addressConfirmed: false, searchText, cursor, quoteError: quoteProblem(error) });
    }
  }

  async function quote({ point, savedAddress, savedFee }: NewTabState, signal: AbortSignal) {
    const keptFee = savedAddress ? savedFee : null;
    patch({ deliveryFee: keptFee, quoteError: '' });
    if (keptFee !== null || !point) return;
    try {
      const deliveryFee = await quotePosDelivery(restaurantId, point, signal);
      if (!signal.aborted) patch({ deliveryFee });
    } catch (error) {
      if (!signal.aborted) patch({ quoteError: quoteProblem(error) });
    }
  }

  return {
    startLocating: () =>
      storeEffect(
        store,
        ({ savedAddress, savedFee, settings }) => [savedAddress, savedFee, settings],
        ({ savedAddress, savedFee, settings }, signal): undefined => {
          if (savedAddress && savedFee === null && settings) void locate(savedAddress, settings, signal);
        },
      ),

    startQuoting: () =>
      storeEffect(
        store,
        ({ point, savedAddress, savedFee }) => [point, savedAddress, savedFee],
        (state, signal) => void quote(state, signal),
      ),

    step(direction: 1 | -1) {
      const { deliveryFee } = store.get();
      if (deliveryFee !== null) patch({ deliveryFee: Math.max(0, deliveryFee + direction * FEE_STEP_MINOR) });
    },
  };
}
