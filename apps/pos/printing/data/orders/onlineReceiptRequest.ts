import { getPosDeviceId, installationId } from '@/app/backend/deviceId';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { callWebApi, requireWebApi, type WebApiRequest } from '@/app/backend/webApi';
import { whileAwaited } from '@/app/backend/whileAwaited';
import type { KitchenFeed } from '@/kitchen/model/kitchenFeed';
import { isUuid } from '@/lib/uuid';
import { randomUuid } from '@/platform/ids';

const CLAIM_LIMIT_MS = 15_000;

/** The name under which this device claims online orders. */
export const printingDeviceId = installationId('korvel.online-printing-device.v1', randomUuid, isUuid);

const send = (
  restaurantId: string,
  isTest: boolean,
  { body, headers, signal: parent }: Pick<WebApiRequest, 'body' | 'headers' | 'signal'>,
) =>
  readWithDeadline(async (signal) => {
    requireWebApi();
    return callWebApi('/api/pos/receipts', {
      query: { restaurant: restaurantId, test: isTest, device: await printingDeviceId() },
      body,
      // Its own tickets it has under this name.
      headers: { ...headers, 'x-pos-device-id': await getPosDeviceId() },
      signal,
      signedOut: 'Sign in again to print online orders.',
      failed: 'Online receipts unavailable.',
    });
  }, parent);

/** The online orders that this device should print. */
export const listOnlineReceipts = (restaurantId: string, isTest: boolean, signal?: AbortSignal) =>
  send(restaurantId, isTest, { signal }) as Promise<KitchenFeed>;

/** Answers whether this device may print the order. */
export async function claimOnlineReceipt(restaurantId: string, isTest: boolean, orderId: string) {
  // A claim that comes late could take an order that this device has left to another.
  const answer = await whileAwaited(CLAIM_LIMIT_MS, (headers) =>
    send(restaurantId, isTest, { body: { orderId }, headers }),
  );
  return (answer as { claimed: boolean }).claimed;
}
