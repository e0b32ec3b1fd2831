import type { Device } from '@e2e/support/device';
import type { Route } from '@playwright/test';
import { isRecord } from '@/lib/json';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';

const NO_SUCH_COLUMN = '42703';
/** All that the app adds to the platform's own. */
const HEADERS = ['x-pos-device-id', 'x-pos-shown-total'];

/** Another backend prices in its own way, so that an open order can come to a penny more than on the till. */
function withOwnTotal(_key: string, value: unknown): unknown {
  if (!isRecord(value) || !('tab_number' in value) || !Number(value.total_amount)) return value;
  return { ...value, total_amount: Number(value.total_amount) + 1 };
}

/** The list begins with a payment of long ago, which lacks its date and its order's total. */
function withOddRow(page: { rows: { order: object }[]; total: number }) {
  const odd = page.rows.slice(0, 1).map((row) => ({
    ...row,
    id: 'odd',
    reference: 'odd',
    createdAt: undefined,
    order: { ...row.order, totalAmount: undefined },
  }));
  return { ...page, rows: [...odd, ...page.rows], total: page.total + odd.length };
}

/**
 * Puts a device before a backend that offers what the README asks for and no more. Answers a list that grows with each
 * request or header that this backend does not know.
 */
export function connectToPlainBackend({ page }: Device, now: () => Date): Promise<string[]> {
  const unknown: string[] = [];
  async function pass(route: Route) {
    const request = route.request();
    const asked = await request.allHeaders();
    const response = await withoutAdditions(request.url(), {
      method: request.method(),
      headers: asked,
      body: request.postData() ?? undefined,
    });
    const headers = new Headers(response.headers);
    headers.delete('content-length');
    headers.set('date', now().toUTCString());
    const text = await response.text();
    if (response.status === 404 || text.includes(NO_SUCH_COLUMN)) unknown.push(request.url());
    unknown.push(...Object.keys(asked).filter((name) => /^x-pos-/.test(name) && !HEADERS.includes(name)));
    const answer = text && JSON.parse(text, withOwnTotal);
    const isList = request.url().includes('/api/pos/transactions?') && response.ok;
    await route.fulfill({
      status: response.status,
      headers: Object.fromEntries(headers),
      body: text && JSON.stringify(isList ? withOddRow(answer) : answer),
    });
  }
  const isOfBackend = (url: URL) => /^\/(rest\/v1|api)\//.test(url.pathname);
  // A restart abandons the requests that are under way.
  return page.route(isOfBackend, (route) => pass(route).catch(() => undefined)).then(() => unknown);
}
