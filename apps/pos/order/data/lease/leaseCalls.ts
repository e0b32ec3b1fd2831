import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { callForTab } from '@/tabs/data/tabCalls';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';

export const TAB_GONE = 'Tab not found or access denied';

/** Whether this device holds the lease afterwards. Call it from a step of the tab edit queue. */
export async function claimLease(tabId: string, { renewOnly }: { renewOnly: boolean }): Promise<boolean> {
  return (await callForTab('claim_pos_tab_edit', { p_tab_id: tabId, p_renew_only: renewOnly })) === true;
}

/** Call it from a step of the tab edit queue. */
export async function releaseLease(tabId: string): Promise<void> {
  await callWhileAwaited('release_pos_tab_edit', { p_tab_id: tabId });
}

/** Whether it is still wanted is asked in its turn, after any save of the order. */
export function releaseTabEditingLock(tabId: string, isWanted = () => true): Promise<void> {
  return queueTabEditRequest(async () => {
    if (isWanted()) await releaseLease(tabId);
  });
}

export function releaseUnawaited(tabId: string, isWanted?: () => boolean): void {
  releaseTabEditingLock(tabId, isWanted).catch((error: unknown) =>
    console.warn('[Tab lock] Release deferred to expiry', error),
  );
}
