import type { Fetch } from '@/platform/network';

const ADDED_FIELDS = ['isOfTable', 'may_have_ticket'];

function withoutAddition(this: object, key: string, value: unknown): unknown {
  // Of a payment. A lease is known by its device.
  const isAdded = ADDED_FIELDS.includes(key) || (key === 'device_id' && 'captured_amount' in this);
  if (isAdded) return undefined;
  // The code of a refusal, and what a tab is called that has become an order, are the backend's affair.
  if (key === 'code' && value === 'P0001') return '22023';
  return key === 'status' && value === 'closed' && 'tab_number' in this ? 'settled' : value;
}

/** The local backend as one that lacks what the README lists as optional. */
export const withoutAdditions: Fetch = async (url, init) => {
  if (ADDED_FIELDS.some((field) => url.includes(field)))
    return Response.json({ code: '42703', message: 'No such column' }, { status: 400 });
  const headers = new Headers(init?.headers);
  headers.delete('x-pos-shown-total');
  const response = await fetch(url, { ...init, headers });
  const text = await response.text();
  const answer = text && JSON.stringify(JSON.parse(text, withoutAddition));
  return new Response(answer || null, response);
};
