import { installationId } from '@/app/backend/deviceId';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { accessToken, readWebApi, requireWebApi, sendWebApi } from '@/app/backend/webApi';
import type { KitchenFeed } from '@/kitchen/model/kitchenFeed';
import { isUuid } from '@/lib/uuid';
import { randomUuid } from '@/platform/ids';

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
  return readWithDeadline(async (signal) => {
    const token = await accessToken(SIGNED_OUT);
    requireWebApi();
    const query = { restaurant: restaurantId, test: isTest, device: await printingDeviceId() };
    const body = orderId ? { orderId } : undefined;
    const response = await sendWebApi('/api/pos/receipts', { query, body, token, signal });
    return readWebApi(response, 'Online receipts unavailable.');
  }, parent);
}
