/*
 * Plays the card provider's later answers: refunds that go through or fail, and disputes over a
 * payment. Both refund controls share finishRefunds and differ only in the failure message, where
 * null stands for success. An answer that finds nothing to act on is refused with a 404.
 */
import { z } from 'zod';
import type { Sql } from '../gateway/database/sql';
import { Refusal } from '../gateway/refusal';
import { control, forRestaurant } from './control';

async function finishRefunds(sql: Sql, restaurantId: string, failureMessage: string | null) {
  const count = await sql.call<number>('private.finish_refunds', {
    p_restaurant_id: restaurantId,
    p_failure_message: failureMessage,
  });
  // A call made before a refund is waiting gets an error, not a count of 0.
  if (count === 0) throw new Refusal(404, 'No refund is waiting for the provider.');
  return { count };
}

const dispute = forRestaurant.extend({
  /** The newest card payment, unless given. */
  transactionId: z.guid().optional(),
  status: z.enum(['needs_response', 'under_review', 'won', 'lost']).default('under_review'),
});

/** What the card provider tells the restaurant in its own time. */
export const cardProviderControls = {
  'settle-refunds': control(forRestaurant, ({ restaurantId }, { db }) =>
    finishRefunds(db.sql, restaurantId, null),
  ),

  'fail-refunds': control(
    forRestaurant.extend({ message: z.string().default('The card has been closed by its bank.') }),
    ({ restaurantId, message }, { db }) => finishRefunds(db.sql, restaurantId, message),
  ),

  'dispute-payment': control(dispute, async ({ restaurantId, transactionId, status }, { db }) => {
    // Without an id the newest captured Stripe payment is taken. A given id must still meet the
    // same conditions, so another restaurant's payment or an uncaptured one updates no row.
    // Disputing again overwrites the earlier status.
    const id = await db.sql.value<string | null>(
      `update payment_transactions set dispute_status = $3
       where id = (
         select id from payment_transactions
         where restaurant_id = $1 and id = coalesce($2, id) and provider = 'stripe' and captured_amount > 0
         order by created_at desc limit 1
       )
       returning id`,
      [restaurantId, transactionId ?? null, status],
    );
    if (!id) throw new Refusal(404, 'Take a payment by link or online first.');
    return { transactionId: id };
  }),
};
