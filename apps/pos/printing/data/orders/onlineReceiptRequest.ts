import { getPosDeviceId, installationId } from '@/app/backend/deviceId';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { accessToken, readWebApi, requireWebApi, sendWebApi } from '@/app/backend/webApi';
import { whileAwaited } from '@/app/backend/whileAwaited';
import type { KitchenFeed } from '@/kitchen/model/kitchenFeed';
import { isUuid } from '@/lib/uuid';
import { randomUuid } from '@/platform/ids';

const CLAIM_LIMIT_MS = 15_000;
const SIGNED_OUT = 'Sign in again to print online orders.';

/** The name under which this device claims online orders. */
export const printingDeviceId = installationId('korvel.online-printing-device.v1', randomUuid, isUuid);

/** Without an order, lists the online orders that this device should print. With one, claims its print. */
export function onlineReceiptRequest(
  restaurantId: string,
  isTest: boolean,
  orderId?: undefined,
  signal?: AbortSignal,
): Promise<KitchenFeed>;
export function onlineReceiptRequest(
  restaurantId: string,
  isTest: boolean,
  orderId: string,
  signal?: AbortSignal,
): Promise<{ claimed: boolean }>;
export function onlineReceiptRequest(
  restaurantId: string,
  isTest: boolean,
  orderId?: string,
  parent?: AbortSignal,
) {
  const send = (headers?: Record<string, string>) =>
    readWithDeadline(async (signal) => {
      const token = await accessToken(SIGNED_OUT);
      requireWebApi();
      const query = { restaurant: restaurantId, test: isTest, device: await printingDeviceId() };
      const body = orderId ? { orderId } : undefined;
      // Its own tickets it has under this name.
      const named = { ...headers, 'x-pos-device-id': await getPosDeviceId() };
      const response = await sendWebApi('/api/pos/receipts', { query, body, headers: named, token, signal });
      return readWebApi(response, 'Online receipts unavailable.');
    }, parent);
  // A claim that comes late could take an order that this device has left to another.
  return orderId ? whileAwaited(CLAIM_LIMIT_MS, send) : send();
}
