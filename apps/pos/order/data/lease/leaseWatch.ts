import { onPosReconnect } from '@/app/backend/posConnection';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { patchStore, type Store } from '@/lib/store';
import { isAppBackgrounded, onAppStateChange } from '@/platform/appState';
import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import {
  isTabDraftRetired,
  matchesSavedTabDraft,
  pauseTabDraftWrites,
  queueTabEditRequest,
  resumeTabDraftWrites,
} from '@/tabs/data/tabDraftWrites';
import { claimLease, releaseLease, TAB_GONE } from './leaseCalls';

const TICK_MS = 2_000;
const RENEW_AFTER_MS = 20_000;
const MAX_BACKOFF_MS = 30_000;

const NO_LONGER_AVAILABLE = 'This order is no longer available to edit. Your local edits have been kept.';
const CHANGED_MEANWHILE = 'The saved order changed while disconnected. Your local edits have been kept.';
const TAKEN_AWAY = 'This tab is active on another device. Your local edits have been kept.';

/** "lost" is for good: no more attempts are made. */
export type LeaseState = 'checking' | 'owned' | 'locked' | 'error' | 'lost';

/** What is known of the current tab's lease. It outlives the watch, which stops whenever the screen is hidden. */
export type LeaseRecord = {
  tabId: string | null;
  state: LeaseState;
  message: string | null;
  /** This device has held the lease at some time since the tab became current. */
  hasOwned: boolean;
};

/** The draft on the screen that the lease is for. */
export interface ShownDraft {
  /** Shows the backend's draft of the tab. Edits can only be kept while no other device has it. */
  load(tabId: string, signal: AbortSignal, isTaken?: boolean): Promise<void>;
  hasUnsavedEdits(): boolean;
}

/** The claim that a switch of orders has just made for the tab. */
export type EarlierClaim = { at: number; granted: boolean };

/** "outdated" is granted, for a draft that was changed meanwhile and has no edits to keep. */
type Outcome = 'granted' | 'outdated' | 'refused' | 'conflict';

/** Claims the tab's lease and keeps it, or follows the draft of the device that has it. */
export function watchLease(
  tabId: string,
  record: Store<LeaseRecord>,
  shown: ShownDraft,
  earlierClaim?: EarlierClaim,
): Unsubscribe {
  const life = new AbortController();
  let inFlight = false;
  let failures = 0;
  let rest = { since: 0, forMs: 0 };
  let renewedAt = earlierClaim?.granted ? earlierClaim.at : null;
  // The screen may have been hidden during the switch, and a claim from long ago proves nothing.
  const isClaimFresh = earlierClaim && Date.now() - earlierClaim.at < RENEW_AFTER_MS;
  /**
   * The lease may have lapsed, so the backend's draft must be compared with ours before it is written again. A table's
   * discount is set on the floor, even while this device still holds the lease.
   */
  let recoveryRequired = record.get().hasOwned && !isClaimFresh;

  const isOver = () => life.signal.aborted || isTabDraftRetired(tabId);
  const update = (change: Partial<LeaseRecord>) => record.get().tabId === tabId && patchStore(record, change);
  const publish = (state: LeaseState, message: string | null = null) => update({ state, message });

  function forgetFailures() {
    failures = 0;
    rest = { since: 0, forMs: 0 };
  }

  function showChecking() {
    if (record.get().state !== 'lost') publish('checking');
  }

  function doubtDraft() {
    pauseTabDraftWrites(tabId);
    recoveryRequired = true;
  }

  function lose(message: string) {
    pauseTabDraftWrites(tabId);
    publish('lost', message);
  }

  /** One step of the tab edit queue, so that no save slips in between the claim and the comparison. */
  async function claimOrRenew(renewing: boolean): Promise<Outcome> {
    if (isOver()) return 'refused';
    let granted = await claimLease(tabId, { renewOnly: renewing });
    if (!granted && renewing && !isOver()) {
      renewedAt = null;
      doubtDraft();
      publish('checking');
      granted = await claimLease(tabId, { renewOnly: false });
    }
    if (!granted || isOver()) return 'refused';
    if (!recoveryRequired) return 'granted';
    // Even the same dishes may have other prices by now.
    if (!shown.hasUnsavedEdits()) return 'outdated';
    if (matchesSavedTabDraft(tabId, await getPosTabDraft(tabId, life.signal))) return 'granted';
    await releaseLease(tabId).catch(() => undefined);
    return 'conflict';
  }

  async function settle(outcome: Outcome, renewing: boolean) {
    if (outcome === 'conflict') return lose(CHANGED_MEANWHILE);
    // A device that never held the lease has no edits of its own to keep.
    const hasNoEdits =
      !renewing || outcome === 'outdated' || (outcome === 'refused' && !shown.hasUnsavedEdits());
    const isTaken = outcome === 'refused';
    if (hasNoEdits) await readWithDeadline((signal) => shown.load(tabId, signal, isTaken), life.signal);
    if (isOver()) return;
    forgetFailures();
    if (outcome === 'refused') return void publish('locked', hasNoEdits ? null : TAKEN_AWAY);
    resumeTabDraftWrites(tabId);
    renewedAt = Date.now();
    recoveryRequired = false;
    update({
      hasOwned: true,
      state: isAppBackgrounded() ? 'checking' : 'owned',
      message: null,
    });
  }

  function fail(error: unknown, renewing: boolean) {
    const message = errorMessage(error, 'Could not confirm the tab editing lock.');
    if (message === TAB_GONE) return lose(NO_LONGER_AVAILABLE);
    renewedAt = null;
    rest = { since: Date.now(), forMs: Math.min(MAX_BACKOFF_MS, TICK_MS * 2 ** Math.min(failures, 4)) };
    failures += 1;
    if (renewing) doubtDraft();
    publish('error', message);
  }

  async function attempt() {
    const isResting = Date.now() - rest.since < rest.forMs;
    if (inFlight || isOver() || record.get().state === 'lost' || isResting || isAppBackgrounded()) return;
    inFlight = true;
    const renewing = record.get().hasOwned;
    try {
      const outcome = await readWithDeadline(
        () => queueTabEditRequest(() => claimOrRenew(renewing)),
        life.signal,
      );
      if (!isOver()) await settle(outcome, renewing);
    } catch (error) {
      if (!isOver()) fail(error, renewing);
    } finally {
      inFlight = false;
    }
  }

  const tick = setInterval(() => {
    if (renewedAt === null || Date.now() - renewedAt >= RENEW_AFTER_MS) void attempt();
  }, TICK_MS);
  const stopFollowingApp = onAppStateChange((active) => (active ? void attempt() : showChecking()));
  // Nothing can be charged without the lease, so the next tick asks for it.
  const stopFollowingConnection = onPosReconnect(forgetFailures);

  if (isClaimFresh) publish(earlierClaim.granted ? 'owned' : 'locked');
  else void attempt();

  return () => {
    life.abort();
    clearInterval(tick);
    stopFollowingApp();
    stopFollowingConnection();
    showChecking();
  };
}
