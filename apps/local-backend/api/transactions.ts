/*
 * Serves the transaction list, the reports and the refunds, with one database function behind each
 * route. A request is checked against a schema, its fields are renamed to the function's
 * arguments, and the function's result goes back as JSON.
 */
import { z } from 'zod';
import { apiRoutes, callSql, readBody, readQuery } from './frame';

/**
 * The offset may be Z or one such as +02:00. A time without one is refused, since it does not name
 * a single instant.
 */
const instant = z.iso.datetime({ offset: true }).optional();

/**
 * Query values arrive as text. A page of "2" becomes 2, while "1.5" and "-1" are refused. The word
 * "false" really turns descending off, which plain boolean coercion would not do, as it takes
 * non-empty text for true.
 */
const pageQuery = z.object({
  restaurant: z.guid(),
  mode: z.enum(['live', 'test']).default('live'),
  tab: z.enum(['transactions', 'refunds', 'disputes']).default('transactions'),
  page: z.coerce.number().pipe(z.int32().nonnegative()).default(0),
  search: z.string().default(''),
  sort: z.string().default('createdAt'),
  descending: z.stringbool().default(true),
  from: instant,
  to: instant,
});

const reportRequest = z.object({
  restaurantId: z.guid(),
  test: z.boolean(),
  kind: z.enum(['x', 'z']),
  requestId: z.guid(),
});

const refundRequest = z.object({
  orderId: z.guid(),
  ledgerId: z.guid(),
  requestId: z.string(),
  amount: z.int().positive(),
  reason: z.enum(['requested_by_customer', 'duplicate', 'fraudulent']),
});

export const transactionsApi = apiRoutes()
  .get('/api/pos/transactions', async (c) => {
    const query = readQuery(c, pageQuery);
    // Status and method may be repeated in the address, so they are read as lists straight from
    // the request and are not checked by pageQuery. Without them the function gets empty lists,
    // and a missing from or to becomes null.
    const args = {
      p_restaurant_id: query.restaurant,
      p_is_test: query.mode === 'test',
      p_tab: query.tab,
      p_page: query.page,
      p_search: query.search,
      p_sort: query.sort,
      p_descending: query.descending,
      p_statuses: c.req.queries('status') ?? [],
      p_methods: c.req.queries('method') ?? [],
      p_from: query.from ?? null,
      p_to: query.to ?? null,
    };
    return c.json(await callSql(c, 'private.list_transactions', args));
  })
  .post('/api/pos/reports', async (c) => {
    const { restaurantId, test, kind, requestId } = await readBody(c, reportRequest);
    const args = { p_restaurant_id: restaurantId, p_is_test: test, p_kind: kind, p_request_id: requestId };
    return c.json(await callSql(c, 'private.generate_report', args));
  })
  .get('/api/payments/adjustments', async (c) => {
    const { orderId } = readQuery(c, z.object({ orderId: z.guid() }));
    return c.json(await callSql(c, 'private.payment_adjustments', { p_order_id: orderId }));
  })
  .post('/api/payments/adjustments', async (c) => {
    const request = await readBody(c, refundRequest);
    const args = {
      p_order_id: request.orderId,
      p_payment_id: request.ledgerId,
      p_request_id: request.requestId,
      p_amount: request.amount,
      p_reason: request.reason,
    };
    return c.json(await callSql(c, 'private.request_refund', args));
  });
