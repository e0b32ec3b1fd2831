/*
 * Sets up real rows for one restaurant and describes requests that refer to them. A register,
 * tabs, a pay link, a customer and an online order are created first, because their ids are then
 * written into the paths and bodies. The result is a list for the caller to send, so calling this
 * changes the restaurant even if no request follows.
 */
import { randomUUID } from 'node:crypto';
import type { PaymentAdjustments } from '@/transactions/model/refunds/adjustments';
import type { TestRestaurant } from './createRestaurant';
import { openRegister } from './openRegister';
import { placeOnlineOrder } from './placeOnlineOrder';
import { openSampleTab, sampleLine } from './sampleTab';

/** A guest's and a dish's, which no other restaurant has. */
export const SECRET_NAME = 'Rumpelstiltskin';

/** These answer about the caller, and take no id of a restaurant's. */
export const ENDPOINTS_OF_NO_RESTAURANT = ['GET /api/pos-auth/context', 'POST /api/pos/installations'];

/** For each endpoint, a request about this restaurant's real rows that its owner is granted. One with a body is a POST. */
export async function endpointRequests(
  restaurant: TestRestaurant,
): Promise<{ path: string; body?: object }[]> {
  const { restaurantId, api, control, sql } = restaurant;
  const register = await openRegister(restaurant);
  // The same name goes into the tab's line, the customer and the online order, so an answer that
  // draws on any of them can be recognised by it.
  const openTab = () => openSampleTab(restaurant, register, [sampleLine(SECRET_NAME, 650)]);
  // The awaits run one after the other. The second tab gets no pay link here, which leaves it for
  // the POST to `/api/pos/paylink` below.
  const [paidTab, unpaidTab] = [await openTab(), await openTab()];
  await api('/api/pos/paylink', { tabId: paidTab.id, isTest: false, delivery: 'qr' });
  // The link has to exist by now, so this must follow the request above.
  await control('pay-link', { tabId: paidTab.id });
  const [customer] = await sql.insert('customers', [{ restaurant_id: restaurantId, full_name: SECRET_NAME }]);
  const { orderId, transactionId: ledgerId } = await placeOnlineOrder(restaurant, { name: SECRET_NAME });

  const at = `restaurant=${restaurantId}`;
  const adjustments = `/api/payments/adjustments?orderId=${orderId}`;
  // The refund in the list has to name the request id that the backend gave this payment, so it is
  // read first. Without a payment it would be undefined.
  const requestId = (await api<PaymentAdjustments>(adjustments)).payments[0]?.refundRequestId;
  const deliverySettings = `/api/pos/delivery-settings?${at}`;
  const profile = `/api/pos/customers?${at}&customer=${customer?.id}`;
  // The device id is drawn once, so the GET and the POST for receipts name the same device.
  const receipts = `/api/pos/receipts?${at}&test=false&device=${randomUUID()}`;

  // Building the list itself reads the delivery settings, so that their POST sends back what is
  // already stored.
  return [
    { path: profile },
    { path: profile, body: { action: 'group', group: 'vip' } },
    { path: profile, body: { action: 'membership-card' } },
    { path: '/api/pos/address-lookup', body: { restaurantId, postcode: 'EC1R 4QE' } },
    { path: '/api/pos/delivery-quote', body: { restaurantId, latitude: 51.526, longitude: -0.11 } },
    { path: deliverySettings },
    { path: deliverySettings, body: (await api<{ settings: object }>(deliverySettings)).settings },
    { path: `/api/pos/orders?${at}&test=false` },
    { path: `/api/pos/orders?${at}&test=false&ids=${orderId}` },
    { path: receipts },
    { path: receipts, body: { orderId } },
    { path: '/api/pos/print-errors', body: { restaurantId, deviceId: 'till', version: '1', events: [] } },
    { path: `/api/pos/paylink?tabId=${paidTab.id}` },
    { path: '/api/pos/paylink', body: { tabId: unpaidTab.id, isTest: false, delivery: 'qr' } },
    { path: `/api/pos/transactions?${at}` },
    { path: '/api/pos/reports', body: { restaurantId, test: false, kind: 'x', requestId: randomUUID() } },
    { path: adjustments },
    { path: adjustments, body: { orderId, ledgerId, requestId, amount: 100, reason: 'duplicate' } },
    { path: `/api/pos/weather?${at}&from=2026-06-12` },
  ];
}
