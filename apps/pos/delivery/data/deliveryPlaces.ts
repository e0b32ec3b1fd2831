import { z } from 'zod';
import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { webApiOrigin } from '@/backend/settings';
import { callWebApi, readWebApi, sendWebApi, type WebApiRequest } from '@/backend/webApi';
import { readAnswer } from '@/lib/answers';
import { type LooseRecord, object, objects, text } from '@/lib/looseValues';
import { randomBase36 } from '@/lib/randomText';
import { withDeadline } from '@/lib/withDeadline';
import {
  type Coordinates,
  comparableAddress,
  type DeliveryLookupSettings,
  type DeliveryPlace,
  type PlacePrediction,
  readDeliveryAddressLookup,
} from '../model/addressLookup';
import { postcodeFromAddress } from '../model/ukPostcode';

const LOOKUP_LIMIT_MS = 20_000;
/** The provider finds an address's coordinates only once it is selected, which can be slow. */
const SELECTION_LIMIT_MS = 90_000;
const PLACES_LIMIT_MS = 15_000;
const MAX_SESSION_TOKEN = 36;

const SIGNED_OUT = 'Please reconnect to Korvel.';
const NOT_FOUND_AGAIN = 'Select the saved address again to calculate delivery cost.';

async function limited(
  request: (signal: AbortSignal) => Promise<unknown>,
  { timedOut, ...deadline }: { limitMs: number; timedOut: string; signal?: AbortSignal },
): Promise<LooseRecord> {
  if (!webApiOrigin()) throw new Error('Address search is unavailable.');
  const answer = await withDeadline(request, {
    ...deadline,
    timedOut: () => new Error(timedOut),
    cancelled: () => Object.assign(new Error('POS request cancelled.'), { name: 'AbortError' }),
  });
  return object(answer);
}

function posAddressRequest(path: string, request: WebApiRequest, limitMs = LOOKUP_LIMIT_MS) {
  const messages = { signedOut: SIGNED_OUT, failed: 'Address lookup is unavailable. Try again.' };
  return limited((signal) => callWebApi(`/api/pos/${path}`, { ...request, ...messages, signal, limitMs }), {
    limitMs,
    signal: request.signal,
    timedOut: 'Address lookup timed out. Try again.',
  });
}

function placesRequest(kind: 'autocomplete' | 'details', fields: object, token: string, signal: AbortSignal) {
  const body = { ...fields, sessionToken: token.slice(0, MAX_SESSION_TOKEN) };
  async function ask(own: AbortSignal) {
    const response = await sendWebApi(`/api/places/${kind}`, { body, signal: own });
    return readWebApi(response, 'Address search is unavailable. Try again.');
  }
  return limited(ask, { limitMs: PLACES_LIMIT_MS, signal, timedOut: 'Address search timed out. Try again.' });
}

/** Ties a run of searches to the details request that ends it, which the provider bills as one. */
export function createPlacesSessionToken(): string {
  return ['pos', Date.now().toString(36), randomBase36().slice(0, 8), randomBase36().slice(0, 8)].join('_');
}

export async function deliveryAddressLookupSettings(
  restaurantId: string,
  signal: AbortSignal,
): Promise<DeliveryLookupSettings> {
  const answer = await posAddressRequest('delivery-settings', {
    query: { restaurant: restaurantId },
    signal,
  });
  const countryCode = text(answer.countryCode);
  return {
    countryCode,
    mode: readDeliveryAddressLookup(countryCode, object(answer.settings)).pos_address_lookup,
  };
}

export async function searchDeliveryPostcode(
  restaurantId: string,
  postcode: string,
  signal: AbortSignal,
): Promise<PlacePrediction[]> {
  const { addresses } = await posAddressRequest('address-lookup', {
    body: { restaurantId, postcode },
    signal,
  });
  return objects(addresses).map(({ id, label, token }) => ({
    placeId: text(id),
    text: text(label),
    postcodeToken: text(token),
  }));
}

const deliveryPlace = z.object({ formattedAddress: z.string(), latitude: z.number(), longitude: z.number() });

const readPlace = (place: unknown): DeliveryPlace =>
  readAnswer(deliveryPlace, place, 'This address could not be loaded.');

export async function selectDeliveryPostcode(restaurantId: string, token: string, signal: AbortSignal) {
  const request = { body: { restaurantId, token }, signal };
  const { place } = await posAddressRequest('address-lookup', request, SELECTION_LIMIT_MS);
  return readPlace(place);
}

export async function searchDeliveryPlaces(
  input: string,
  sessionToken: string,
  country: string,
  signal: AbortSignal,
  origin?: Coordinates,
): Promise<PlacePrediction[]> {
  const countryCode = country.trim().toUpperCase();
  if (!/^[A-Z]{2}$/.test(countryCode)) {
    throw new Error('Set the restaurant’s country before searching for a delivery address.');
  }
  const answer = await placesRequest('autocomplete', { input, countryCode, origin }, sessionToken, signal);
  return objects(answer.predictions).map((found) => ({
    placeId: text(found.placeId),
    text: text(found.text),
  }));
}

export async function selectDeliveryPlace(placeId: string, sessionToken: string, signal: AbortSignal) {
  const { place } = await placesRequest('details', { placeId }, sessionToken, signal);
  return readPlace(place);
}

/** Where the restaurant is, to favour nearby results. A search does without it, so this never fails. */
export async function deliveryPlacesOrigin(restaurantId: string, signal: AbortSignal) {
  const row = getSupabaseClient().from('restaurants').select('latitude,longitude').eq('id', restaurantId);
  const found = object(await answerOf(row.maybeSingle(), signal).catch(() => null));
  const origin: Coordinates = {
    latitude: Number(found.latitude ?? NaN),
    longitude: Number(found.longitude ?? NaN),
  };
  return Math.abs(origin.latitude) <= 90 && Math.abs(origin.longitude) <= 180 ? origin : undefined;
}

/** Addresses are saved as text; this finds one again among those of its postcode. */
export async function locateSavedPostcodeAddress(restaurantId: string, address: string, signal: AbortSignal) {
  const postcode = postcodeFromAddress(address);
  if (!postcode) throw new Error(NOT_FOUND_AGAIN);
  const found = await searchDeliveryPostcode(restaurantId, postcode, signal);
  const [match, another] = found.filter(
    (each) => comparableAddress(each.text) === comparableAddress(address),
  );
  if (!match?.postcodeToken || another) throw new Error(NOT_FOUND_AGAIN);
  return selectDeliveryPostcode(restaurantId, match.postcodeToken, signal);
}

export async function locateSavedPlace(address: string, countryCode: string, signal: AbortSignal) {
  const sessionToken = createPlacesSessionToken();
  const [best] = await searchDeliveryPlaces(address, sessionToken, countryCode, signal);
  if (!best) throw new Error(NOT_FOUND_AGAIN);
  return selectDeliveryPlace(best.placeId, sessionToken, signal);
}

/** The fee in minor units. The web API answers in major ones. */
export async function quotePosDelivery(
  restaurantId: string,
  { latitude, longitude }: Coordinates,
  signal: AbortSignal,
): Promise<number> {
  const failed = 'Delivery could not be estimated.';
  const body = { restaurantId, latitude, longitude };
  const { zone } = object(
    await callWebApi('/api/pos/delivery-quote', { body, signal, signedOut: SIGNED_OUT, failed }),
  );
  if (!zone) throw new Error('Delivery is unavailable for this address.');
  const feeMinor = Math.round(Number(object(zone).deliveryFee) * 100);
  if (!Number.isFinite(feeMinor)) throw new Error(failed);
  return feeMinor;
}
