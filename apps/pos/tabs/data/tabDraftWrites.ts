import { createSerialQueue } from '@/lib/serialQueue';
import { draftFingerprint, type TabDraftContent } from '../model/tabDraft';

export const DRAFT_WRITES_PAUSED = 'Wait for this order to reconnect before saving your changes.';
const MAX_REMEMBERED_TABS = 128;

/**
 * Draft saves, lease calls and payments of every screen pass through here, one at a time. A request cannot be
 * withdrawn, so each checks for itself whether it is still wanted when its turn comes.
 */
export const queueTabEditRequest = createSerialQueue();

type Fingerprints = {
  saved?: string;
  /** Any of the saves that went unanswered since the last known draft may be the one that arrived. */
  attempted: ReadonlySet<string>;
  /** Older unanswered saves, which a backend that takes requests as they come may apply even now. */
  overtaken: ReadonlySet<string>;
};

const retired = new Set<string>();
const paused = new Set<string>();
const fingerprints = new Map<string, Fingerprints>();

/** The order was paid, sent or voided: its draft is never written again. */
export function retireTabDraft(tabId: string): void {
  retired.add(tabId);
  paused.delete(tabId);
  fingerprints.delete(tabId);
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

function remember(tabId: string, entry: Fingerprints) {
  fingerprints.delete(tabId);
  fingerprints.set(tabId, entry);
  const [oldest] = fingerprints.keys();
  if (oldest && fingerprints.size > MAX_REMEMBERED_TABS) fingerprints.delete(oldest);
}

export function rememberSavedTabDraft(tabId: string, draft: TabDraftContent): void {
  const { attempted = [], overtaken = [] } = fingerprints.get(tabId) ?? {};
  const saved = draftFingerprint(draft);
  const unanswered = [...attempted].filter((attempt) => attempt !== saved);
  remember(tabId, { saved, attempted: new Set(), overtaken: new Set([...overtaken, ...unanswered]) });
}

export function rememberAttemptedTabDraft(tabId: string, draft: TabDraftContent): void {
  const known = fingerprints.get(tabId);
  const attempted = new Set(known?.attempted).add(draftFingerprint(draft));
  remember(tabId, { overtaken: new Set(), ...known, attempted });
}

/**
 * With `includeAttempted`: whether the draft is one that this device may have left on the backend. Without it:
 * whether the backend is known to hold this draft, which an unanswered save of another one puts in doubt.
 */
export function matchesSavedTabDraft(
  tabId: string,
  draft: TabDraftContent,
  includeAttempted = true,
): boolean {
  const text = draftFingerprint(draft);
  if (includeAttempted) return knownTabDrafts(tabId).includes(text);
  const { saved, attempted = [] } = fingerprints.get(tabId) ?? {};
  return [saved, ...attempted].every((known) => known === text);
}

/** A save of another draft went unanswered, and so may still arrive. */
export function hasLateSave(tabId: string): boolean {
  const { saved, attempted = [], overtaken = [] } = fingerprints.get(tabId) ?? {};
  return [...attempted, ...overtaken].some((draft) => draft !== saved);
}

export const tabsWithLateSave = (): string[] => [...fingerprints.keys()].filter(hasLateSave);

/** Such a save has arrived, and taken the place of a newer one. */
export function isSetBack(tabId: string, stored: TabDraftContent): boolean {
  const { saved, overtaken } = fingerprints.get(tabId) ?? {};
  const text = draftFingerprint(stored);
  return text !== saved && Boolean(overtaken?.has(text));
}

/** The same drafts as text, for a restart to bring back. */
export function knownTabDrafts(tabId: string): string[] {
  const { saved, attempted = [], overtaken = [] } = fingerprints.get(tabId) ?? {};
  return [...(saved === undefined ? [] : [saved]), ...attempted, ...overtaken];
}

export const recallTabDrafts = (tabId: string, drafts: readonly string[]): void =>
  remember(tabId, { attempted: new Set(drafts), overtaken: new Set() });
