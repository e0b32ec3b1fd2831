import { getPosDeviceId, installationId } from '@/backend/deviceId';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { callWebApi, requireWebApi } from '@/backend/webApi';
import { isUuid } from '@/lib/uuid';
import { randomUuid } from '@/platform/ids';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';

/** The name under which this device claims online orders. */
export const printingDeviceId = installationId('korvel.online-printing-device.v1', randomUuid, isUuid);

const send = (restaurantId: string, isTest: boolean, parent?: AbortSignal, body?: object) =>
  readWithDeadline(async (signal) => {
    requireWebApi();
    return callWebApi('/api/pos/receipts', {
      query: { restaurant: restaurantId, test: isTest, device: await printingDeviceId() },
      body,
      headers: { 'x-pos-device-id': await getPosDeviceId() },
      signal,
      signedOut: 'Sign in again to print online orders.',
      failed: 'Online receipts unavailable.',
    });
  }, parent);

/** The online orders that this device should print. */
export const listOnlineReceipts = (restaurantId: string, isTest: boolean, signal?: AbortSignal) =>
  send(restaurantId, isTest, signal) as Promise<KitchenFeed>;

/** Answers whether this device may print the order. Asking again is safe. */
export async function claimOnlineReceipt(restaurantId: string, isTest: boolean, orderId: string) {
  const answer = await send(restaurantId, isTest, undefined, { orderId });
  return (answer as { claimed: boolean }).claimed;
}
