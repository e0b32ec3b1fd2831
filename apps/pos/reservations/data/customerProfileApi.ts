import { webApiOrigin } from '@/backend/settings';
import { callWebApi, requireWebApi, type WebApiRequest } from '@/backend/webApi';
import { isRecord } from '@/lib/json';
import type { CustomerGroup } from '../model/booking';
import type { CustomerProfile } from '../model/guest/customerProfile';

const FAILED = 'Customer could not be loaded.';
const CARD_PATH = /^\/membership\/card\/[0-9a-f-]+$/i;

async function askAbout(
  restaurant: string,
  customer: string,
  request: Pick<WebApiRequest, 'body' | 'signal'>,
) {
  requireWebApi('The POS API address is not configured.');
  return callWebApi('/api/pos/customers', {
    ...request,
    query: { restaurant, customer },
    signedOut: 'Please sign in again to view customers.',
    failed: FAILED,
  });
}

const isProfile = (answer: unknown): answer is CustomerProfile =>
  isRecord(answer) && isRecord(answer.customer);

export async function loadCustomerProfile(restaurantId: string, customerId: string, signal: AbortSignal) {
  const answer = await askAbout(restaurantId, customerId, { signal });
  if (!isProfile(answer)) throw new Error(FAILED);
  return answer;
}

export async function saveCustomerGroup(restaurantId: string, customerId: string, group: CustomerGroup) {
  const body = { action: 'group', group };
  await askAbout(restaurantId, customerId, { body });
}

/** The path is checked, so that an answer cannot send the browser to any other page. */
export async function membershipCardUrl(restaurantId: string, customerId: string): Promise<string> {
  const answer = await askAbout(restaurantId, customerId, { body: { action: 'membership-card' } });
  const path = isRecord(answer) && answer.path;
  if (typeof path !== 'string' || !CARD_PATH.test(path)) throw new Error('Membership card is unavailable.');
  return webApiOrigin() + path;
}
