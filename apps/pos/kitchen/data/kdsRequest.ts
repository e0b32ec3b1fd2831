import { reportPosConnected } from '@/backend/posConnection';
import { callRpc } from '@/backend/rpc';
import { accessToken, readWebApi, requireWebApi, sendWebApi } from '@/backend/webApi';
import { errorMessage } from '@/lib/errors';
import type { KitchenFeed, KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import type { KitchenAction } from '../model/prepStatus';

/** The index of current orders, or the complete rows of some. */
export type KitchenFeedQuery = { index: true } | { ids: string[] };

const SIGNED_OUT = 'Sign in again to view kitchen orders.';

/** Looking up the session may wait for a token refresh, which knows nothing of the caller's signal. */
function tokenUnlessAborted(signal: AbortSignal): Promise<string> {
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(new Error('Kitchen refresh timed out. Retrying…'));
    if (signal.aborted) return giveUp();
    signal.addEventListener('abort', giveUp);
    accessToken(SIGNED_OUT)
      .then(resolve, reject)
      .finally(() => signal.removeEventListener('abort', giveUp));
  });
}

async function readFeed(restaurantId: string, isTest: boolean, signal: AbortSignal, form?: KitchenFeedQuery) {
  const token = await tokenUnlessAborted(signal);
  requireWebApi();
  const selection = form && 'ids' in form ? { ids: form.ids.join(',') } : form;
  const query = { restaurant: restaurantId, test: isTest, ...selection };
  const response = await sendWebApi('/api/pos/orders', { query, token, signal });
  if (!signal.aborted && response.status < 500) reportPosConnected();
  return (await readWebApi(response, 'Kitchen orders could not be loaded.')) as KitchenFeed;
}

async function sendAction(restaurantId: string, isTest: boolean, signal: AbortSignal, change: KitchenAction) {
  const item = change.action === 'item_status' ? change : null;
  const params = {
    p_restaurant_id: restaurantId,
    p_is_test: isTest,
    p_order_id: change.orderId,
    p_expected_revision: change.revision,
    p_action: change.action,
    p_item_id: item?.itemId ?? null,
    p_item_status: item?.itemStatus ?? null,
  };
  try {
    return (await callRpc('pos_kds_action', params, signal)) as { order: KitchenOrderRow };
  } catch (error) {
    throw errorMessage(error) ? error : new Error('Kitchen status could not be saved.');
  }
}

/** The kitchen's one request: it sends a status change or, without one, reads the feed. */
export function kdsRequest(
  restaurantId: string,
  isTest: boolean,
  signal: AbortSignal,
  action: KitchenAction,
): Promise<{ order: KitchenOrderRow }>;
export function kdsRequest(
  restaurantId: string,
  isTest: boolean,
  signal: AbortSignal,
  action?: undefined,
  query?: KitchenFeedQuery,
): Promise<KitchenFeed>;
export function kdsRequest(
  restaurantId: string,
  isTest: boolean,
  signal: AbortSignal,
  action?: KitchenAction,
  query?: KitchenFeedQuery,
) {
  return action
    ? sendAction(restaurantId, isTest, signal, action)
    : readFeed(restaurantId, isTest, signal, query);
}
