import { onPosReconnect } from '@/backend/posConnection';
import { isRefusal } from '@/backend/rpc';
import { errorMessage } from '@/lib/errors';
import { joined, type Unsubscribe } from '@/lib/listeners';
import type { ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { savePosTabDraft } from '@/tabs/data/posTabDrafts';
import { DRAFT_WRITES_PAUSED } from '@/tabs/data/tabDraftWrites';
import type { TabDraftSave } from '@/tabs/model/tabDraft';
import type { DeskState } from './deskState';

const AUTOSAVE_DELAY_MS = 250;
const RETRY_MS = 3_000;

/** Without its menu and campaigns an order would be saved at the wrong price. */
export const isPriceKnown = (state: DeskState) =>
  state.menu !== null && (state.checkoutPrices !== null || (state.campaignsReady && !state.hasNewDish));

const mayAutosave = (state: DeskState) =>
  !state.loading && !state.busy && !state.order.sealedDraft && state.lease.editable && isPriceKnown(state);

export function draftSaveOf({ order, priced }: DeskState, staffId: string): TabDraftSave | null {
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

/** Saves the desk's order shortly after each change, and at once on demand. */
export function createDraftSaver(
  state: ReadableStore<DeskState>,
  staffId: () => string,
  showError: (text: string, isRefused?: boolean) => void,
) {
  const timer = createTimer();
  let pending: TabDraftSave | null = null;
  /** Only the newest autosave may report. */
  let generation = 0;
  let shownFailure: string | null = null;

  function dropPending() {
    timer.cancel();
    pending = null;
  }

  async function autosave() {
    const payload = pending;
    // The timer may be that of a retry.
    if (!payload) return;
    dropPending();
    const own = generation;
    try {
      await savePosTabDraft(payload);
      if (state.get().error === shownFailure) showError('');
    } catch (error) {
      if (own !== generation) return;
      shownFailure = errorMessage(error, 'The tab changes could not be saved.');
      showError(shownFailure, isRefusal(error));
      if (!isRefusal(error)) timer.start(RETRY_MS, schedule);
    }
  }

  function schedule() {
    const current = state.get();
    const payload = mayAutosave(current) ? draftSaveOf(current, staffId()) : null;
    if (!payload) void autosave();
    generation += 1;
    pending = payload;
    if (payload) timer.start(AUTOSAVE_DELAY_MS, autosave);
    else timer.cancel();
  }

  function start(): Unsubscribe {
    return joined([
      // Also as staff leave the order: a refusal is only told then.
      storeEffect(
        state,
        (current) => [current.priced, mayAutosave(current), current.isCurrent],
        () => void schedule(),
      ),
      // A change made just before the screen is left or staff are locked out must not be dropped with its timer.
      storeEffect(
        state,
        ({ isActive }) => [isActive],
        (current) => (current.isActive ? () => void autosave() : undefined),
      ),
      onPosReconnect(schedule),
      cancelAutosave,
    ]);
  }

  /** Judges and takes the order as it is at the call. */
  async function flushTabDraft({ skipUnchanged = false } = {}): Promise<void> {
    const current = state.get();
    if (skipUnchanged && !current.isUnsaved) return;
    if (current.order.sealedDraft) return;
    if (!current.lease.editable) throw new Error(DRAFT_WRITES_PAUSED);
    if (!isPriceKnown(current)) {
      throw new Error(
        'Campaigns are still loading. Check your connection before saving or charging this order.',
      );
    }
    const payload = draftSaveOf(current, staffId());
    if (!payload) throw new Error('The active tab or staff session is missing.');
    dropPending();
    try {
      await savePosTabDraft(payload);
    } catch (error) {
      schedule();
      throw error;
    }
  }

  function cancelAutosave() {
    generation += 1;
    dropPending();
  }

  return { start, flushTabDraft, cancelAutosave };
}
