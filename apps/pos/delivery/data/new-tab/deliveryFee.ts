import { keepAsking } from '@/backend/keepTrying';
import { errorMessage } from '@/lib/errors';
import { isConnectionError } from '@/lib/posErrorMessages';
import { storeEffect } from '@/lib/storeEffect';
import type { Coordinates, DeliveryLookupSettings } from '../../model/addressLookup';
import { cursorAt } from '../../model/postcodeEntry';
import { postcodeFromAddress } from '../../model/ukPostcode';
import { locateSavedPlace, locateSavedPostcodeAddress, quotePosDelivery } from '../deliveryPlaces';
import type { FormContext, NewTabState } from './newTabState';

export const FEE_STEP_MINOR = 100;

/** Keeps the fee in step with the address: the one saved with it, or else a quote for its coordinates. */
export function createDeliveryFee({ restaurantId, store, patch }: FormContext) {
  const showProblem = (error: unknown) =>
    patch({ quoteError: errorMessage(error, 'Delivery could not be estimated.') });

  function locate(address: string, { mode, countryCode }: DeliveryLookupSettings, signal: AbortSignal) {
    const byPostcode = mode === 'postcode';
    async function find() {
      const point = byPostcode
        ? await locateSavedPostcodeAddress(restaurantId, address, signal)
        : await locateSavedPlace(address, countryCode, signal);
      if (!signal.aborted) patch({ point });
    }
    patch({ quoteError: '' });
    keepAsking(find, signal, (error) => {
      showProblem(error);
      if (isConnectionError(error)) return;
      const searchText = byPostcode ? postcodeFromAddress(address) : address;
      patch({ addressConfirmed: false, searchText, cursor: cursorAt(searchText.length) });
    });
  }

  function quote({ point, savedAddress, savedFee }: NewTabState, signal: AbortSignal) {
    const keptFee = savedAddress ? savedFee : null;
    patch({ deliveryFee: keptFee, quoteError: '' });
    if (keptFee !== null || !point) return;
    async function ask(to: Coordinates) {
      const deliveryFee = await quotePosDelivery(restaurantId, to, signal);
      if (!signal.aborted) patch({ deliveryFee, quoteError: '' });
    }
    keepAsking(() => ask(point), signal, showProblem);
  }

  return {
    startLocating: () =>
      storeEffect(
        store,
        ({ savedAddress, savedFee, settings }) => [savedAddress, savedFee, settings],
        ({ savedAddress, savedFee, settings }, signal): undefined => {
          if (savedAddress && savedFee === null && settings) locate(savedAddress, settings, signal);
        },
      ),

    startQuoting: () =>
      storeEffect(
        store,
        ({ point, savedAddress, savedFee }) => [point, savedAddress, savedFee],
        (state, signal): undefined => void quote(state, signal),
      ),

    step(direction: 1 | -1) {
      const { deliveryFee } = store.get();
      if (deliveryFee !== null) patch({ deliveryFee: Math.max(0, deliveryFee + direction * FEE_STEP_MINOR) });
    },
  };
}
