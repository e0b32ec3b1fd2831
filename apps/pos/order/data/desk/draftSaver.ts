import { onPosReconnect } from '@/app/backend/posConnection';
import { isRefusal } from '@/app/backend/rpc';
import { errorMessage } from '@/lib/errors';
import { sameJson } from '@/lib/json';
import { joined, type Unsubscribe } from '@/lib/listeners';
import type { ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { isLinkOut } from '@/payments/data/links/givenUpLinks';
import { savePosTabDraft } from '@/tabs/data/posTabDrafts';
import { DRAFT_WRITES_PAUSED, matchesSavedTabDraft } from '@/tabs/data/tabDraftWrites';
import type { TabDraftSave } from '../../model/tabDraft';
import type { DeskState, DeskTill } from './deskState';
import { hasUnsavedEdits, may, standingOf } from './orderState';
import { createQueuedSavedDraftWriter } from './savedDraftWriter';

export const CHANGED_ELSEWHERE =
  'This order was changed elsewhere. Check its items and total before going on.';

const AUTOSAVE_DELAY_MS = 250;

/** Without its menu and campaigns an order would be saved at the wrong price. */
const isPriceKnown = ({ menu, campaignsReady, checkoutQuote }: DeskState) =>
  menu !== null && (campaignsReady || checkoutQuote !== null);

const mayAutosave = (state: DeskState) => may(state, 'autosave') && isPriceKnown(state);

/** Its type and its address have calls of their own, and change its price. */
const isDeliveredAsSaved = ({ order, saved }: DeskState) =>
  order.tab?.fulfillmentType === saved.tab?.fulfillmentType &&
  sameJson(order.tab?.deliveryDetails, saved.tab?.deliveryDetails);

function payloadOf({ order, priced }: DeskState, staffId: string): TabDraftSave | null {
  if (!order.tab) return null;
  return {
    ...priced.draft,
    tabId: order.tab.id,
    staffId,
    discountAmountMinor: priced.discountAmountMinor,
    subtotalAmountMinor: priced.subtotalAmountMinor,
    serviceChargeAmountMinor: priced.serviceChargeAmountMinor,
    taxAmountMinor: priced.taxAmountMinor,
    totalAmountMinor: priced.totalAmountMinor,
  };
}

export type FlushOptions = { skipUnchanged?: boolean; again?: boolean };

type SaveListeners = {
  showError(text: string): void;
  onRefused(): void;
  onSaved(draft: TabDraftSave): void;
};

/** Saves the desk's order shortly after each change, and at once on demand. */
export function createDraftSaver(
  state: ReadableStore<DeskState>,
  till: DeskTill,
  { showError, onRefused, onSaved }: SaveListeners,
) {
  const save = (draft: TabDraftSave) => savePosTabDraft(draft).then(() => onSaved(draft));
  const writer = createQueuedSavedDraftWriter(save, (draft) => draft.tabId);
  function write(draft: TabDraftSave, again = false) {
    // What this screen wrote last may have been replaced on another device since.
    if (again || !matchesSavedTabDraft(draft.tabId, draft, false)) writer.forgetWritten();
    return writer.submit(draft);
  }
  /** Staff have changed nothing, but happy hour is over, say. */
  const isOnlyRepriced = (draft: TabDraftSave) =>
    matchesSavedTabDraft(draft.tabId, draft, false) &&
    isDeliveredAsSaved(state.get()) &&
    !writer.isWritten(draft);
  /** A guest may still be paying what a link shows. */
  const isPriceKept = async (draft: TabDraftSave) =>
    isOnlyRepriced(draft) && (await isLinkOut(till.restaurant.id, draft.tabId).catch(() => false));
  const timer = createTimer();
  let pending: TabDraftSave | null = null;
  /** Only the newest autosave may report. */
  let generation = 0;
  let shownFailure: string | null = null;

  function takePending() {
    timer.cancel();
    const payload = pending;
    pending = null;
    return payload;
  }

  async function autosave() {
    const payload = takePending();
    if (!payload) return;
    const own = generation;
    try {
      if ((await isPriceKept(payload)) || own !== generation) return;
      await write(payload);
      if (state.get().error === shownFailure) showError('');
    } catch (error) {
      if (own !== generation) return;
      shownFailure = errorMessage(error, 'The tab changes could not be saved.');
      showError(shownFailure);
      if (isRefusal(error)) onRefused();
    }
  }

  /** A change made just before the screen is left or staff are locked out must not be dropped with its timer. */
  function sendPendingQuietly() {
    generation += 1;
    const payload = takePending();
    if (payload && !isOnlyRepriced(payload)) write(payload).catch(() => undefined);
  }

  function schedule() {
    const current = state.get();
    const payload = mayAutosave(current) ? payloadOf(current, till.staff.id) : null;
    if (payload?.tabId !== pending?.tabId) sendPendingQuietly();
    generation += 1;
    pending = payload;
    if (payload) timer.start(AUTOSAVE_DELAY_MS, autosave);
  }

  function start(): Unsubscribe {
    return joined([
      storeEffect(
        state,
        // The campaign clock is among the inputs so that a failed save is tried again at its next tick.
        (current) => [current.priced, current.now, mayAutosave(current)],
        () => void schedule(),
      ),
      onPosReconnect(schedule),
      sendPendingQuietly,
    ]);
  }

  /**
   * Takes the order as it is at the call. `skipUnchanged` is for leaving it, which another device's lease must not
   * prevent; `again` writes even what was written last.
   */
  async function flushTabDraft({ skipUnchanged, again }: FlushOptions = {}): Promise<void> {
    const current = state.get();
    if (skipUnchanged && (current.lease.state === 'locked' || !hasUnsavedEdits(current))) return;
    // Once placed, by its timer perhaps, it has no lease.
    if (current.order.tab && current.order.tab.status !== 'open') return;
    if (!current.lease.editable) throw new Error(DRAFT_WRITES_PAUSED);
    if (standingOf(current) === 'sealed') return;
    if (!isPriceKnown(current)) {
      throw new Error(
        'Campaigns are still loading. Check your connection before saving or charging this order.',
      );
    }
    const payload = payloadOf(current, till.staff.id);
    if (!payload) throw new Error('The active tab or staff session is missing.');
    takePending();
    // What an open checkout asks for is stored in any case.
    if ((again && current.checkoutQuote) || !(await isPriceKept(payload))) await write(payload, again);
  }

  function cancelAutosave() {
    generation += 1;
    takePending();
  }

  return { start, flushTabDraft, cancelAutosave, forgetWritten: writer.forgetWritten };
}
