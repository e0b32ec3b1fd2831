import { getSupabaseClient } from '@/backend/client';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf } from '@/backend/rpc';
import { errorMessage } from '@/lib/errors';
import { object, text, wholeNumber } from '@/lib/looseValues';
import { storefrontLogoUrl } from './storefrontLogo';

/** A ticket is waiting for this. */
const DEADLINE_MS = 5000;

function readOrder(restaurantId: string, orderId: string, signal: AbortSignal) {
  const columns = 'scheduled_for, request_utensils, placed_at, food_subtotal_amount';
  const orders = getSupabaseClient().from('orders').select(columns).eq('restaurant_id', restaurantId);
  return answerOf(orders.eq('id', orderId).single(), signal);
}

/** The details that the backend knows better than a snapshot taken before the order existed. */
export async function orderPrintMetadata(restaurantId: string, orderId: string) {
  const [answer, logoUrl] = await Promise.all([
    readWithDeadline((signal) => readOrder(restaurantId, orderId, signal), undefined, DEADLINE_MS).catch(
      (error: unknown) => {
        throw new Error(`Order print details unavailable: ${errorMessage(error)}`);
      },
    ),
    readWithDeadline((signal) => storefrontLogoUrl(restaurantId, signal), undefined, DEADLINE_MS).catch(
      () => null,
    ),
  ]);
  const order = object(answer);
  return {
    scheduledFor: text(order.scheduled_for) || null,
    utensils: order.request_utensils === true,
    placedAt: text(order.placed_at),
    subtotal: wholeNumber(order.food_subtotal_amount) ?? 0,
    logoUrl: logoUrl ?? undefined,
  };
}
