import { keepAsking } from '@/backend/keepTrying';
import { errorMessage } from '@/lib/errors';
import { createLatestRequest } from '@/lib/latestRequest';
import { storeEffect } from '@/lib/storeEffect';
import type { PlacePrediction } from '../../model/addressLookup';
import { type Cursor, cursorAt, withPostcodeKey } from '../../model/postcodeEntry';
import { normalizeUkPostcode } from '../../model/ukPostcode';
import {
  createPlacesSessionToken,
  searchDeliveryPlaces,
  searchDeliveryPostcode,
  selectDeliveryPlace,
  selectDeliveryPostcode,
} from '../deliveryPlaces';
import {
  canEnterAddress,
  type FormContext,
  isPostcodeMode,
  type NewTabState,
  NO_ADDRESS,
  NO_SEARCH,
} from './newTabState';

const TYPING_PAUSE_MS = 300;
const SHORTEST_SEARCH = 2;

/** What is to be looked up; null while the text is not worth a request. */
function queryOf(state: NewTabState): string | null {
  if (!canEnterAddress(state)) return null;
  if (isPostcodeMode(state)) return normalizeUkPostcode(state.searchText);
  const typed = state.searchText.trim();
  return typed.length >= SHORTEST_SEARCH ? typed : null;
}

const searchInputs = (state: NewTabState) => [
  state.searchText,
  state.searchTrigger,
  state.settings,
  canEnterAddress(state),
  !isPostcodeMode(state) && state.origin,
];

/** Turns what staff type into a confirmed address with its coordinates. */
export function createAddressSearch({ restaurantId, store, patch, dismissKeyboard }: FormContext) {
  // Searches and selections share one guard, so only the newest answer of either kind lands.
  const requests = createLatestRequest();
  let sessionToken = createPlacesSessionToken();

  function search(query: string, state: NewTabState, signal: AbortSignal) {
    const country = state.settings?.countryCode ?? '';
    async function find() {
      const suggestions = isPostcodeMode(state)
        ? await searchDeliveryPostcode(restaurantId, query, signal)
        : await searchDeliveryPlaces(query, sessionToken, country, signal, state.origin);
      if (!signal.aborted) patch({ ...NO_SEARCH, suggestions, searched: true });
    }
    keepAsking(find, signal, (error) =>
      patch({ searchError: errorMessage(error, 'Address search failed. Try again.'), searchBusy: false }),
    );
  }

  function searchAfterPause(state: NewTabState) {
    const query = queryOf(state);
    const signal = requests.begin();
    patch({ ...NO_SEARCH, searchBusy: query !== null });
    const pause =
      query === null ? undefined : setTimeout(() => search(query, state, signal), TYPING_PAUSE_MS);
    return () => {
      clearTimeout(pause);
      requests.cancel();
    };
  }

  function enter(text: string, cursor: Cursor) {
    const { details, keypadWanted, searchTrigger } = store.get();
    patch({
      ...NO_ADDRESS,
      details: details && { ...details, address: text },
      searchText: text,
      searchTrigger: searchTrigger + 1,
      keypadWanted,
      cursor,
    });
  }

  function searchAgain() {
    const { searchBusy, addressConfirmed, searchTrigger } = store.get();
    if (!searchBusy && !addressConfirmed) patch({ searchTrigger: searchTrigger + 1 });
  }

  return {
    start: () => storeEffect(store, searchInputs, searchAfterPause),
    searchAgain,
    moveCursor: (cursor: Cursor) => patch({ cursor }),
    setKeypadWanted: (keypadWanted: boolean) => patch({ keypadWanted }),

    changeDeliveryAddress(text: string) {
      const state = store.get();
      // What stood behind the cursor still does.
      const behind = Math.max(0, state.searchText.length - state.cursor.end);
      enter(isPostcodeMode(state) ? text.toUpperCase() : text, cursorAt(Math.max(0, text.length - behind)));
    },

    pressKey(key: string) {
      if (key === 'search') return searchAgain();
      const { addressConfirmed, searchText, cursor } = store.get();
      const edited = withPostcodeKey({ text: addressConfirmed ? '' : searchText, cursor }, key);
      if (edited) enter(edited.text, edited.cursor);
    },

    async chooseAddress({ placeId, postcodeToken }: PlacePrediction) {
      if (store.get().searchBusy) return;
      const signal = requests.begin();
      patch({ searchBusy: true, searchError: '' });
      try {
        const { formattedAddress, ...point } = postcodeToken
          ? await selectDeliveryPostcode(restaurantId, postcodeToken, signal)
          : await selectDeliveryPlace(placeId, sessionToken, signal);
        const { details } = store.get();
        if (signal.aborted || !details) return;
        sessionToken = createPlacesSessionToken();
        patch({
          ...NO_ADDRESS,
          details: { ...details, address: formattedAddress },
          addressConfirmed: true,
          point,
        });
        dismissKeyboard();
      } catch (error) {
        if (signal.aborted) return;
        patch({ searchError: errorMessage(error, 'This address could not be loaded.'), searchBusy: false });
      }
    },
  };
}
