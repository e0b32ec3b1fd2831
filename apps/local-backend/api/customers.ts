/*
 * Serves a customer's profile to the till and takes two actions on it: setting a group and issuing
 * a membership card. Both routes name the customer in the query, and the work is done by SQL
 * functions that run with the caller's rights.
 */
import { z } from 'zod';
import { type ApiContext, apiRoutes, callSql, readBody, readQuery } from './frame';

const subject = z.object({ restaurant: z.guid(), customer: z.guid() });

const action = z.discriminatedUnion('action', [
  z.object({ action: z.literal('group'), group: z.enum(['vip', 'regular']) }),
  z.object({ action: z.literal('membership-card') }),
]);

function callFor<Answer = object>(c: ApiContext, name: string, more?: object) {
  const { restaurant, customer } = readQuery(c, subject);
  return callSql<Answer>(c, name, { p_restaurant_id: restaurant, p_customer_id: customer, ...more });
}

export const customersApi = apiRoutes()
  .get('/api/pos/customers', async (c) => c.json(await callFor(c, 'private.customer_profile')))
  .post('/api/pos/customers', async (c) => {
    const request = await readBody(c, action);
    if (request.action === 'group') {
      await callFor(c, 'private.set_customer_group', { p_group: request.group });
      // Echoes the requested group, which is reached once the SQL call has succeeded.
      return c.json({ group: request.group });
    }
    // The SQL answer is the bare token, which becomes the last part of the card page's path.
    return c.json({ path: `/membership/card/${await callFor<string>(c, 'private.issue_membership_card')}` });
  });
