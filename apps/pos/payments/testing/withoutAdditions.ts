import type { Fetch } from '@/platform/network';

const ADDED_FIELDS = ['checkout_device_id', 'wasInKitchen', 'counts'];
const ADDED_FUNCTIONS = [
  'claim_pos_link_ticket',
  'claim_pos_ticket_service_charge',
  'has_pos_begun_payment',
  'mark_pos_ticket_printed',
  'release_pos_online_receipt',
  'share_pos_begun_payments',
];
const ADDED_HEADERS = [
  'x-pos-write',
  'x-pos-shown-total',
  'x-pos-test-mode',
  'x-pos-until',
  'x-pos-given-up',
  'x-pos-free-tables',
  'x-pos-count',
  'x-pos-draft',
];
const NO_SUCH_FUNCTION = { code: 'PGRST202', message: 'Could not find the function in the schema cache' };

/** The local backend as one that lacks what the README lists as optional. */
export const withoutAdditions: Fetch = async (url, init) => {
  if (ADDED_FUNCTIONS.some((name) => url.includes(name)))
    return Response.json(NO_SUCH_FUNCTION, { status: 404 });
  if (ADDED_FIELDS.some((field) => url.includes(field)))
    return Response.json({ code: '42703', message: 'No such column' }, { status: 400 });
  const headers = new Headers(init?.headers);
  for (const name of ADDED_HEADERS) headers.delete(name);
  const response = await fetch(url, { ...init, headers });
  if (!response.ok || !/\/orders|\/paylink|get_pos_tab_draft|complete_pos_table_payment/.test(url))
    return response;
  const isAdded = (key: string) => key === 'device_id' || ADDED_FIELDS.includes(key);
  return Response.json(JSON.parse(await response.text(), (key, value) => (isAdded(key) ? undefined : value)));
};
