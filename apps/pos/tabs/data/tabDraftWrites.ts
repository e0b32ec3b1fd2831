import { createListeners } from '@/lib/listeners';
import { createSerialQueue } from '@/lib/serialQueue';
import { withdraw } from '@/ui/notices/showNotices';
import { draftFingerprint, type TabDraftContent, type TabDraftSave } from '../model/tabDraft';

export const DRAFT_WRITES_PAUSED = 'Wait for this order to reconnect before saving your changes.';
const MAX_REMEMBERED_TABS = 128;

/**
 * Draft saves, lease calls and payments of every screen pass through here, one at a time. A request cannot be
 * withdrawn, so each checks for itself whether it is still wanted when its turn comes.
 */
export const queueTabEditRequest = createSerialQueue();

/** What this device knows of the draft that the backend has of a tab. Each draft is remembered by its fingerprint. */
type KnownDraft = {
  /** The draft that the backend had when it last answered, or no text. */
  saved: string;
  /** The whole save that put it there, prices included, unless something else may have done so. */
  lastSave?: string;
  /** Any of the saves that went unanswered since then may be the one that arrived. */
  attempted: ReadonlySet<string>;
  /** Older unanswered saves, which a backend that takes requests as they come may apply even now. */
  overtaken: ReadonlySet<string>;
};

const NOTHING: KnownDraft = { saved: '', attempted: new Set(), overtaken: new Set() };

const retired = new Set<string>();
const paused = new Set<string>();
const known = new Map<string, KnownDraft>();
const news = createListeners();

/** Calls the listener whenever one of the answers below may have changed. */
export const onTabDraftNews = news.add;

const knownOf = (tabId: string) => known.get(tabId) ?? NOTHING;

function remember(tabId: string, draft: KnownDraft) {
  known.delete(tabId);
  known.set(tabId, draft);
  const [oldest] = known.keys();
  if (oldest && known.size > MAX_REMEMBERED_TABS) known.delete(oldest);
  // Once whoever has read the draft has put it on the screen.
  void Promise.resolve().then(news.emit);
}

/** The key of the notice that a ticket may not have reached the kitchen. */
export const fireNoticeOf = (tabId: string): string => `fire:${tabId}`;

/** The order was paid, sent or voided: its draft is never written again. */
export function retireTabDraft(tabId: string): void {
  withdraw(fireNoticeOf(tabId));
  retired.add(tabId);
  paused.delete(tabId);
  known.delete(tabId);
  news.emit();
}

/** A ticket that was unfired is a draft again. */
export const reviveTabDraft = (tabId: string): void => void retired.delete(tabId);

export const isTabDraftRetired = (tabId: string): boolean => retired.has(tabId);

export const pauseTabDraftWrites = (tabId: string): void => void paused.add(tabId);

export const resumeTabDraftWrites = (tabId: string): void => void paused.delete(tabId);

export function assertTabDraftWritable(tabId: string): void {
  if (retired.has(tabId)) throw new Error('This order has been removed.');
  if (paused.has(tabId)) throw new Error(DRAFT_WRITES_PAUSED);
}

/** The backend has answered with this draft, or has taken the save of it. */
export function rememberSavedTabDraft(tabId: string, draft: TabDraftContent, save?: TabDraftSave): void {
  const { attempted, overtaken } = knownOf(tabId);
  const saved = draftFingerprint(draft);
  const unanswered = [...attempted].filter((attempt) => attempt !== saved);
  remember(tabId, {
    saved,
    lastSave: save && JSON.stringify(save),
    attempted: NOTHING.attempted,
    overtaken: new Set([...overtaken, ...unanswered]),
  });
}

/** This device is about to save the draft, and may never hear whether it has. */
export function rememberAttemptedTabDraft(tabId: string, draft: TabDraftContent): void {
  const { attempted, ...before } = knownOf(tabId);
  const attempts = new Set(attempted).add(draftFingerprint(draft));
  remember(tabId, { ...before, lastSave: undefined, attempted: attempts });
}

/** The backend has refused the total on the screen, so the draft may have been saved at other prices since. */
export const doubtTabPrices = (tabId: string): void =>
  remember(tabId, { ...knownOf(tabId), lastSave: undefined });

/** Whether the backend is known to hold what staff have chosen, which an unanswered save of anything else puts in doubt. */
export function isTabDraftSaved(tabId: string, draft: TabDraftContent): boolean {
  const { saved, attempted } = knownOf(tabId);
  const text = draftFingerprint(draft);
  return [saved, ...attempted].every((each) => each === text);
}

/** Whether this device has ever had the tab open, since the app began. */
export const isTabDraftKnown = (tabId: string): boolean => known.has(tabId);

/** Whether the line was in the draft that the backend had when it last answered. */
export const wasLineSaved = (tabId: string, lineId: string): boolean =>
  knownOf(tabId).saved.includes(JSON.stringify(lineId));

/** A save of another draft went unanswered, and so may still arrive. */
export function hasLateSave(tabId: string): boolean {
  const { saved, attempted, overtaken } = knownOf(tabId);
  return [...attempted, ...overtaken].some((draft) => draft !== saved);
}

/** Whether this very save was the last thing to happen to its tab, so that it need not be sent again. */
export const isLastTabSave = (save: TabDraftSave): boolean =>
  knownOf(save.tabId).lastSave === JSON.stringify(save) && !hasLateSave(save.tabId);

export const tabsWithLateSave = (): string[] => [...known.keys()].filter(hasLateSave);

/** Such a save has arrived, and taken the place of a newer one. */
export function isSetBack(tabId: string, stored: TabDraftContent): boolean {
  const { saved, overtaken } = knownOf(tabId);
  const text = draftFingerprint(stored);
  return text !== saved && overtaken.has(text);
}

/** The last draft that the backend answered with, if any, and then every other that this device may have left there. */
export function knownTabDrafts(tabId: string): string[] {
  const { saved, attempted, overtaken } = knownOf(tabId);
  return [saved, ...attempted, ...overtaken];
}

/** What was known of the tab before a restart, and the draft that was left unsaved, though its save may have been sent. */
export function recallTabDrafts(tabId: string, drafts: readonly string[], unsaved: TabDraftContent): void {
  const [saved = '', ...others] = drafts;
  const attempted = new Set(others).add(draftFingerprint(unsaved));
  if (!known.has(tabId)) remember(tabId, { ...NOTHING, saved, attempted });
}

/** Whether the backend's draft is one of those, and so nobody else has been at the order. */
export const matchesSavedTabDraft = (tabId: string, stored: TabDraftContent): boolean =>
  knownTabDrafts(tabId).includes(draftFingerprint(stored));
