import { CALL_LIMIT_MS } from '@/app/backend/client';
import { giveUpChange } from '@/app/backend/givenUpChanges';
import { callRpc } from '@/app/backend/rpc';
import { whileAwaited } from '@/app/backend/whileAwaited';
import { writeNumber } from '@/app/backend/writeNumber';

type Send = (headers: Record<string, string>) => Promise<unknown>;

const troubledTabIds = new Set<string>();
/** By their tab, the payments and fires that have failed but may still arrive. */
const failedSendOffs = new Map<string, { name: string; write?: string }[]>();

function addFailed(tabId: string, name: string, write?: string) {
  failedSendOffs.set(tabId, [...(failedSendOffs.get(tabId) ?? []), { name, write }]);
}

const FIRE = 'schedule_pos_ticket_fire';

/** A fire of it has failed, and the order has not been sent off since. An unanswered payment is on a record of its own. */
export const mayStillFire = (tabId: string): boolean =>
  failedSendOffs.get(tabId)?.some(({ name }) => name === FIRE) ?? false;

/** The same of a fire or a payment. */
export const hasSendOffFailed = (tabId: string): boolean => failedSendOffs.has(tabId);

/** The same of a fire from before a restart, whose number is no longer known. */
export const expectLateFire = (tabId: string): void => addFailed(tabId, FIRE);

/** Staff now send the order off in another way, so what they tried before must not be made after it. */
export function giveUpOtherSendOffs(tabId: string, name?: string): void {
  for (const tried of failedSendOffs.get(tabId) ?? [])
    if (tried.write && tried.name !== name) giveUpChange(tried.write, CALL_LIMIT_MS);
}

/** A payment counts whenever it arrives, unless staff have done something else since: the card has been charged by then. */
export async function sendOff(name: string, tabIds: string[], send: Send): Promise<unknown> {
  for (const tabId of tabIds) giveUpOtherSendOffs(tabId, name);
  const number = writeNumber();
  try {
    const answer = await send(number);
    for (const tabId of tabIds) failedSendOffs.delete(tabId);
    return answer;
  } catch (error) {
    for (const tabId of tabIds) addFailed(tabId, name, number['x-pos-write']);
    throw error;
  }
}

/** A header by which the backend can refuse to take another total than the one on the screen. It may ignore this. */
export const shownTotal = (totalMinor?: number | null): Record<string, string> =>
  typeof totalMinor === 'number' ? { 'x-pos-shown-total': String(totalMinor) } : {};

/**
 * Calls a function that claims, changes, fires, charges or voids a tab. Its headers let the backend refuse it when it
 * arrives after a newer one, or when the tab does not come to `shownTotalMinor`. A backend may ignore them.
 */
export async function callForTab(
  name: string,
  params: { p_tab_id: string } & Record<string, unknown>,
  shownTotalMinor?: number,
  ownHeaders: Record<string, string> = {},
): Promise<unknown> {
  const tabId = params.p_tab_id;
  const send: Send = (headers) => callRpc(name, params, undefined, { ...headers, ...ownHeaders });
  try {
    return await (shownTotalMinor === undefined
      ? whileAwaited(CALL_LIMIT_MS, send)
      : sendOff(name, [tabId], (number) => send({ ...number, ...shownTotal(shownTotalMinor) })));
  } catch (error) {
    troubledTabIds.add(tabId);
    throw error;
  }
}

/** Such a call may yet arrive, at any time, so the tab is never again taken on trust. */
export const hasTabCallFailed = (tabId: string): boolean => troubledTabIds.has(tabId);
