import { callRpc } from '@/app/backend/rpc';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';

export const TAB_GONE = 'Tab not found or access denied';

/** Whether this device holds the lease afterwards. Call it from a step of the tab edit queue. */
export async function claimLease(tabId: string, { renewOnly }: { renewOnly: boolean }): Promise<boolean> {
  return (await callRpc('claim_pos_tab_edit', { p_tab_id: tabId, p_renew_only: renewOnly })) === true;
}

/** Call it from a step of the tab edit queue. */
export async function releaseLease(tabId: string): Promise<void> {
  await callRpc('release_pos_tab_edit', { p_tab_id: tabId });
}

export function releaseTabEditingLock(tabId: string): Promise<void> {
  return queueTabEditRequest(() => releaseLease(tabId));
}

/** For an order that staff have left. Without an answer, or with something still to save, the lease runs out by itself. */
export function releaseUnawaited(tabId: string, isSaved = () => true): void {
  // In its turn, behind the last save.
  queueTabEditRequest(async () => {
    if (isSaved()) await releaseLease(tabId);
  }).catch((error: unknown) => console.warn('[Tab lease] Release deferred to expiry', error));
}
