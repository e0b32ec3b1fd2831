import { onPosReconnect } from '@/backend/posConnection';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import type { Store } from '@/lib/store';
import { isAppBackgrounded, onAppStateChange } from '@/platform/appState';
import {
  isTabDraftRetired,
  pauseTabDraftWrites,
  queueTabEditRequest,
  resumeTabDraftWrites,
} from '@/tabs/data/tabDraftWrites';
import { claimLease, TAB_GONE } from './leaseCalls';

const TICK_MS = 2_000;
const RENEW_AFTER_MS = 20_000;
const MAX_BACKOFF_MS = 30_000;

/** "lost" is for good: the tab is gone, and no more attempts are made. */
export type LeaseState = 'checking' | 'owned' | 'taken' | 'error' | 'lost';

/** Brings the desk's draft in line with the backend's. Another device may have it. */
export type LoadDraft = (tabId: string, signal: AbortSignal, isTaken: boolean) => Promise<void>;

/** Claims the tab's lease and keeps it, or follows the draft of the device that has it. */
export function watchLease(tabId: string, lease: Store<LeaseState>, loadDraft: LoadDraft): Unsubscribe {
  const life = new AbortController();
  let inFlight = false;
  let failures = 0;
  let rest = { since: 0, forMs: 0 };
  /**
   * Null while others may have been at the order: the lease is then claimed anew, and the draft read again before anything
   * is written. A table's discount is set on the floor, even while this device holds the lease.
   */
  let heldSince: number | null = null;

  const isOver = () => life.signal.aborted || isTabDraftRetired(tabId);
  const publish = lease.set;

  function forgetFailures() {
    failures = 0;
    rest = { since: 0, forMs: 0 };
  }

  function showChecking() {
    if (lease.get() !== 'lost') publish('checking');
  }

  function doubtDraft() {
    pauseTabDraftWrites(tabId);
    heldSince = null;
  }

  async function claimOrRenew(): Promise<boolean> {
    if (isOver()) return false;
    if (heldSince !== null) {
      if (await claimLease(tabId, { renewOnly: true })) return true;
      if (isOver()) return false;
      doubtDraft();
      publish('checking');
    }
    return claimLease(tabId, { renewOnly: false });
  }

  /** One step of the tab edit queue, so that no save slips in while the draft is being read, and would be taken back. */
  async function claimAndRead(): Promise<boolean> {
    const granted = await claimOrRenew();
    if (heldSince !== null || isOver()) return granted;
    if (lease.get() === 'error') publish('checking');
    await loadDraft(tabId, life.signal, !granted);
    return granted;
  }

  function fail(error: unknown) {
    doubtDraft();
    if (errorMessage(error, '') === TAB_GONE) return void publish('lost');
    rest = { since: Date.now(), forMs: Math.min(MAX_BACKOFF_MS, TICK_MS * 2 ** Math.min(failures, 4)) };
    failures += 1;
    publish('error');
  }

  async function attempt() {
    const isResting = Date.now() - rest.since < rest.forMs;
    if (inFlight || isOver() || lease.get() === 'lost' || isResting || isAppBackgrounded()) return;
    inFlight = true;
    try {
      // Queued at once, and so ahead of the release of the last order.
      const claim = queueTabEditRequest(claimAndRead);
      const granted = await readWithDeadline(() => claim, life.signal);
      if (isOver()) return;
      forgetFailures();
      if (!granted) return void publish('taken');
      resumeTabDraftWrites(tabId);
      heldSince = Date.now();
      publish(isAppBackgrounded() ? 'checking' : 'owned');
    } catch (error) {
      if (!isOver()) fail(error);
    } finally {
      inFlight = false;
    }
  }

  const tick = setInterval(() => {
    if (heldSince === null || Date.now() - heldSince >= RENEW_AFTER_MS) void attempt();
  }, TICK_MS);
  const stopFollowingApp = onAppStateChange((active) => (active ? void attempt() : showChecking()));
  // Nothing can be charged without the lease, so the next tick asks for it.
  const stopFollowingConnection = onPosReconnect(forgetFailures);

  void attempt();

  return () => {
    life.abort();
    clearInterval(tick);
    stopFollowingApp();
    stopFollowingConnection();
    showChecking();
  };
}
