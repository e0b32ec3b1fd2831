import { callRpc } from '@/backend/rpc';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';

export const TAB_GONE = 'Tab not found or access denied';

/** Whether this device holds the lease afterwards. Call it from a step of the tab edit queue. */
export async function claimLease(tabId: string, { renewOnly }: { renewOnly: boolean }): Promise<boolean> {
  return (await callRpc('claim_pos_tab_edit', { p_tab_id: tabId, p_renew_only: renewOnly })) === true;
}

/** For an order that staff have left. Without an answer, or with something still to save, the lease runs out by itself. */
export function releaseTabEditingLock(tabId: string, isSaved = () => true): Promise<void> {
  // In its turn, behind the last save.
  return queueTabEditRequest(async () => {
    if (isSaved()) await callRpc('release_pos_tab_edit', { p_tab_id: tabId });
  }).catch((error: unknown) => console.warn('[Tab lease] Release deferred to expiry', error));
}
