import { isRecord, parseJson } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import type { ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { keyValue } from '@/platform/keyValue';
import { getPosTabDraft, savePosTabDraft } from '@/tabs/data/posTabDrafts';
import {
  knownTabDrafts,
  queueTabEditRequest,
  recallTabDrafts,
  resumeTabDraftWrites,
} from '@/tabs/data/tabDraftWrites';
import type { Tab } from '@/tabs/model/tab';
import { draftFingerprint, type TabDraftSave } from '@/tabs/model/tabDraft';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { showLargeFailure } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { claimLease, releaseUnawaited } from '../lease/leaseCalls';
import type { DeskState, DeskTill } from './deskState';
import { draftSaveOf } from './draftSaver';

/** The order that a staff member was at, empty once it was sent off. */
export type KeptOrder = {
  order: HeldOrder;
  /** What the backend still lacks, and every draft that this device may have left there instead. */
  unsaved: { save: TabDraftSave; drafts: string[] } | null;
};
type KeptOrders = Record<string, KeptOrder>;

const keyOf = (restaurantId: string) => `korvel.kept-orders.v1.${restaurantId}`;
const loaded = new Map<string, Promise<KeptOrders>>();

function keptOrders(restaurantId: string): Promise<KeptOrders> {
  const known = loaded.get(restaurantId);
  if (known) return known;
  const stored = keyValue.getItem(keyOf(restaurantId)).then(
    (text) => {
      const value = parseJson(text);
      return isRecord(value) ? (value as KeptOrders) : {};
    },
    () => ({}),
  );
  loaded.set(restaurantId, stored);
  return stored;
}

export const tellOfUnsavedChanges = (tab: Tab): void =>
  showLargeFailure(
    'Changes not saved',
    `The last changes to ${posTabTitle(tab)} could not be saved. Check the order.`,
  );

/** Answers false if somebody else has changed the order since, and so nothing is saved over theirs. */
async function saveLeftover({ save, drafts }: NonNullable<KeptOrder['unsaved']>): Promise<boolean> {
  const asLeft = draftFingerprint(save);
  const readStored = async () => draftFingerprint(await getPosTabDraft(save.tabId));
  if ((await readStored()) === asLeft) return true;
  const mayWrite = await queueTabEditRequest(
    async () =>
      (await claimLease(save.tabId, { renewOnly: false })) &&
      [...drafts, asLeft].includes(await readStored()),
  );
  if (mayWrite) {
    resumeTabDraftWrites(save.tabId);
    await savePosTabDraft(save);
  }
  releaseUnawaited(save.tabId);
  return mayWrite;
}

/**
 * What the till's staff were at before a lock or a restart. Null if the till is new. What colleagues left unsaved is sent
 * first.
 */
export async function takeKeptOrder({ restaurant, staff }: DeskTill): Promise<KeptOrder | null> {
  const kept = await keptOrders(restaurant.id);
  for (const [staffId, each] of Object.entries(kept)) {
    const { order, unsaved } = each;
    if (!unsaved || !order.tab) continue;
    if (staffId === staff.id) {
      recallTabDrafts(order.tab.id, unsaved.drafts, unsaved.save);
      continue;
    }
    try {
      if (!(await saveLeftover(unsaved))) tellOfUnsavedChanges(order.tab);
    } catch (error) {
      if (isConnectionError(error)) continue;
      tellOfUnsavedChanges(order.tab);
    }
    each.unsaved = null;
  }
  if (Object.keys(kept).length === 0) return null;
  const { order, unsaved = null } = kept[staff.id] ?? {};
  // An earlier version of the app has stored it without the fields that are new.
  return { order: { ...EMPTY_ORDER, ...order }, unsaved };
}

/** Android may kill the app at any time, and with it what is only on the screen. */
export function keepOrder({ restaurant, staff }: DeskTill, state: ReadableStore<DeskState>): Unsubscribe {
  return storeEffect(
    state,
    ({ loading, order, isUnsaved }) => [loading, order, isUnsaved],
    (now) => {
      const { order, isUnsaved } = now;
      // Staff's order has yet to come up, or has been saved to make way for another.
      if (now.loading && !isUnsaved) return undefined;
      const save = isUnsaved ? draftSaveOf(now, staff.id) : null;
      const unsaved = save && { save, drafts: knownTabDrafts(save.tabId) };
      void keptOrders(restaurant.id).then((kept) => {
        kept[staff.id] = { order, unsaved };
        return keyValue.setItem(keyOf(restaurant.id), JSON.stringify(kept)).catch(() => undefined);
      });
      return undefined;
    },
  );
}
