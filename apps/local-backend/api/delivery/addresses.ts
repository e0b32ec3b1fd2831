/*
 * Finds addresses and prices deliveries to them, in two sets of routes. The till's routes look up
 * a postcode and quote a fee, and they go through SQL that checks the caller's access. The open
 * routes complete typed text and resolve a chosen suggestion without touching the database. In
 * both sets the client first gets a list of address ids, then sends one back to learn its
 * coordinates.
 */
import { z } from 'zod';
import { type DeliveryPlace, isUkRestaurant } from '@/delivery/model/addressLookup';
import { normalizeUkPostcode } from '@/delivery/model/ukPostcode';
import { Refusal } from '../../gateway/refusal';
import { apiRoutes, assertAccess, callSql, readBody } from '../frame';
import { addressById, addressesAt, searchAddresses } from './gazetteer';
import { type DeliveryArea, quoteZone } from './quote';

const point = z.object({ latitude: z.number().min(-90).max(90), longitude: z.number().min(-180).max(180) });
const inSession = z.object({ sessionToken: z.string().min(1).max(36) });
/**
 * The postcode has a default so that a request carrying just a token passes validation.
 */
const lookup = z.object({
  restaurantId: z.guid(),
  postcode: z.string().default(''),
  token: z.string().optional(),
});
const search = inSession.extend({
  // Anyone may search, and a text without end would hold everybody else up.
  input: z.string().trim().min(1).max(500),
  countryCode: z.string(),
  origin: point.optional(),
});

/**
 * Leaves out the id and postcode, and throws 404 for an unknown id, so callers need no null check.
 */
function placeOf(id: string): DeliveryPlace {
  const address = addressById(id);
  if (!address) throw new Refusal(404, 'This address could not be found. Search for it again.');
  const { formattedAddress, latitude, longitude } = address;
  return { formattedAddress, latitude, longitude };
}

export const deliveryAddressApi = apiRoutes()
  .post('/api/pos/address-lookup', async (c) => {
    const { restaurantId, token, ...typed } = await readBody(c, lookup);
    // Has to come before both branches below, since neither of them makes another SQL call that
    // would check access.
    await assertAccess(c, restaurantId);
    // The token is an id from an earlier answer of this route. An empty one counts as absent and
    // falls through to the postcode.
    if (token) return c.json({ place: placeOf(token) });
    const postcode = normalizeUkPostcode(typed.postcode);
    if (!postcode) throw new Refusal(400, 'Enter a full UK postcode.');
    const addresses = addressesAt(postcode).map(({ id, formattedAddress }) => ({
      id,
      label: formattedAddress,
      token: id,
    }));
    return c.json({ addresses });
  })
  .post('/api/pos/delivery-quote', async (c) => {
    // The schema drops unknown keys, so what remains beside the restaurant id is exactly a
    // latitude and a longitude.
    const { restaurantId, ...destination } = await readBody(c, point.extend({ restaurantId: z.guid() }));
    const area = await callSql<DeliveryArea>(c, 'private.get_delivery_area', {
      p_restaurant_id: restaurantId,
    });
    if (!area.origin) throw new Refusal(409, 'Set the restaurant’s address before quoting a delivery.');
    // An address out of area is a normal answer with a null zone, not an error.
    return c.json({ zone: quoteZone(area, area.origin, destination) });
  });

/** Open, since guests search for their address on the restaurant's website too. */
export const placesApi = apiRoutes()
  .post('/api/places/autocomplete', async (c) => {
    const { input, countryCode, origin } = await readBody(c, search);
    // Outside the UK the answer is an empty list, so the client needs no special case.
    const found = isUkRestaurant(countryCode) ? searchAddresses(input, origin) : [];
    return c.json({
      predictions: found.map(({ id, formattedAddress }) => ({ placeId: id, text: formattedAddress })),
    });
  })
  .post('/api/places/details', async (c) => {
    const { placeId } = await readBody(c, inSession.extend({ placeId: z.string() }));
    return c.json({ place: placeOf(placeId) });
  });
