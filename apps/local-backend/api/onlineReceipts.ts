/*
 * Lists the online orders a device has to print and lets that device claim one. The restaurant,
 * the test mode and the device come from the query in both routes, so a client can use one address
 * for reading and claiming.
 */
import { z } from 'zod';
import { apiRoutes, callSql, readBody, readQuery } from './frame';

const printingDevice = z.object({ restaurant: z.guid(), test: z.stringbool(), device: z.guid() });

export const onlineReceiptsApi = apiRoutes()
  .get('/api/pos/receipts', async (c) => {
    const { restaurant, test, device } = readQuery(c, printingDevice);
    const args = { p_restaurant_id: restaurant, p_is_test: test, p_device_id: device };
    return c.json(await callSql(c, 'private.list_online_receipts', args));
  })
  .post('/api/pos/receipts', async (c) => {
    const { restaurant, test, device } = readQuery(c, printingDevice);
    const { orderId } = await readBody(c, z.object({ orderId: z.guid() }));
    const args = { p_restaurant_id: restaurant, p_is_test: test, p_order_id: orderId, p_device_id: device };
    // A claim that does not succeed is answered with false, not with an error status.
    return c.json({
      claimed: await callSql<boolean>(c, 'private.claim_online_receipt', args),
    });
  });
