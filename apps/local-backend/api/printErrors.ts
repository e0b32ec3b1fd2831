/*
 * Takes a device's print errors in batches of up to 25 and passes each batch to the database in
 * one call.
 */
import { z } from 'zod';
import { apiRoutes, callSql, readBody } from './frame';

/**
 * Events are loose objects: event_id must be 32 lower-case hex digits, and other fields pass
 * through unchecked.
 */
const upload = z.object({
  restaurantId: z.guid(),
  deviceId: z.string().min(1),
  version: z.string(),
  events: z.array(z.looseObject({ event_id: z.string().regex(/^[0-9a-f]{32}$/) })).max(25),
});

export const printErrorsApi = apiRoutes().post('/api/pos/print-errors', async (c) => {
  const { restaurantId, deviceId, version, events } = await readBody(c, upload);
  const args = { p_restaurant_id: restaurantId, p_device_id: deviceId, p_version: version, p_events: events };
  await callSql(c, 'private.record_print_errors', args);
  return c.json({ accepted: events.length });
});
