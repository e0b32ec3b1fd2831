import { CALL_LIMIT_MS } from '@/app/backend/client';
import { callRpc } from '@/app/backend/rpc';
import { whileAwaited } from '@/app/backend/whileAwaited';
import { writeNumber } from '@/app/backend/writeNumber';

const troubledTabIds = new Set<string>();

/**
 * Calls a function that claims, changes, fires, charges or voids a tab. Its headers let the backend refuse it when it
 * arrives after a newer one, or when the tab does not come to `shownTotalMinor`. A backend may ignore them.
 */
export async function callForTab(
  name: string,
  params: { p_tab_id: string } & Record<string, unknown>,
  shownTotalMinor?: number,
): Promise<unknown> {
  const send = (headers: Record<string, string>) => callRpc(name, params, undefined, headers);
  try {
    // A payment or a fire counts whenever it arrives, unless the order has changed: the card has been charged by then.
    return await (shownTotalMinor === undefined
      ? whileAwaited(CALL_LIMIT_MS, send)
      : send({ ...writeNumber(), 'x-pos-shown-total': String(shownTotalMinor) }));
  } catch (error) {
    troubledTabIds.add(params.p_tab_id);
    throw error;
  }
}

/** Such a call may yet arrive, at any time, so the tab is never again taken on trust. */
export const hasTabCallFailed = (tabId: string): boolean => troubledTabIds.has(tabId);
