import { keepTrying } from '@/app/backend/keepTrying';
import { errorMessage } from '@/lib/errors';
import { isConnectionError } from '@/lib/posErrorMessages';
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
  /** Asks until the backend is reachable. What it refuses stays refused, until the address changes. */
  function ask(
    request: () => Promise<Partial<NewTabState>>,
    signal: AbortSignal,
    whenRefused: Partial<NewTabState> = {},
  ) {
    patch({ quoteError: '' });
    const attempt = async () => {
      const answer = await request().catch((error: unknown) => {
        if (isConnectionError(error)) throw error;
        return { ...whenRefused, quoteError: quoteProblem(error) };
      });
      if (!signal.aborted) patch({ quoteError: '', ...answer });
    };
    keepTrying(attempt, signal, (error) => patch({ quoteError: quoteProblem(error) }));
  }

  function locate(address: string, { mode, countryCode }: DeliveryLookupSettings, signal: AbortSignal) {
    const byPostcode = mode === 'postcode';
    const searchText = byPostcode ? postcodeFromAddress(address) : address;
    const find = async () => ({
      point: byPostcode
        ? await locateSavedPostcodeAddress(restaurantId, address, signal)
        : await locateSavedPlace(address, countryCode, signal),
    });
    ask(find, signal, { addressConfirmed: false, searchText, cursor: cursorAt(searchText.length) });
  }

  function quote({ point, savedAddress, savedFee }: NewTabState, signal: AbortSignal) {
    const keptFee = savedAddress ? savedFee : null;
    patch({ deliveryFee: keptFee, quoteError: '' });
    if (keptFee !== null || !point) return;
    ask(async () => ({ deliveryFee: await quotePosDelivery(restaurantId, point, signal) }), signal);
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
