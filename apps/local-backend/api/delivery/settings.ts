/*
 * Reads and saves a restaurant's delivery settings. A save is validated here with the same model
 * code the app uses, then split into general settings and pricing, which go to one SQL function as
 * separate arguments.
 */
import { z } from 'zod';
import { validateDeliveryAvailability } from '@/delivery/model/settings/deliveryAvailability';
import { validateDeliveryPricing } from '@/delivery/model/settings/deliveryPricing';
import { errorMessage } from '@/lib/errors';
import { jsonBody } from '../../gateway/jsonBody';
import { Refusal } from '../../gateway/refusal';
import { apiRoutes, callSql, readQuery, validated } from '../frame';

const location = z.object({ restaurant: z.guid() });
const lookupMode = z.enum(['autocomplete', 'postcode']);
/**
 * Fields that were not sent stay absent instead of turning into defaults. Pricing is let through
 * unchecked here because its own validator follows.
 */
const optionalFields = z
  .object({
    customer_address_lookup: lookupMode,
    pos_address_lookup: lookupMode,
    auto_accept_delivery_orders: z.boolean(),
    auto_accept_pickup_orders: z.boolean(),
    pricing: z.unknown(),
  })
  .partial();

/** By the app's own rules, so that the two cannot disagree. */
function checkedSettings(body: unknown) {
  // The validators throw ordinary errors, and catching them here turns each into a 400 that keeps
  // its message.
  try {
    const availability = validateDeliveryAvailability(body);
    const { pricing, ...choices } = validated(optionalFields, body);
    // Without a pricing in the body the argument is left out altogether. A null pricing is not
    // undefined, so it still goes to the validator.
    return {
      p_settings: { ...availability, ...choices },
      ...(pricing !== undefined && { p_pricing: validateDeliveryPricing(pricing) }),
    };
  } catch (error) {
    throw new Refusal(400, errorMessage(error));
  }
}

export const deliverySettingsApi = apiRoutes()
  .get('/api/pos/delivery-settings', async (c) => {
    const args = { p_restaurant_id: readQuery(c, location).restaurant };
    return c.json(await callSql(c, 'private.get_delivery_settings', args));
  })
  .post('/api/pos/delivery-settings', async (c) => {
    const args = {
      p_restaurant_id: readQuery(c, location).restaurant,
      ...checkedSettings(await jsonBody(c)),
    };
    return c.json(await callSql(c, 'private.save_delivery_settings', args));
  });
