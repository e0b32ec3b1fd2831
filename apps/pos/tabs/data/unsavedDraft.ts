import { createStore, whenState } from '@/lib/store';
import type { Tab } from '../model/tab';
import type { TabDraftContent } from '../model/tabDraft';

const PATIENCE_MS = 4_000;

type UnsavedDraft = { tab: Tab; draft: TabDraftContent };

/** What the till has yet to store. */
export const unsavedDrafts = createStore<readonly UnsavedDraft[]>([]);

/** Gives the saves of these tabs a moment, and answers the drafts that the backend is still not known to have. */
export async function findUnsavedDrafts(tabIds: readonly string[]): Promise<UnsavedDraft[]> {
  const ofThem = () => unsavedDrafts.get().filter(({ tab }) => tabIds.includes(tab.id));
  const stored = whenState(unsavedDrafts, () => ofThem().length === 0);
  await Promise.race([stored, new Promise<void>((resolve) => setTimeout(resolve, PATIENCE_MS))]);
  return ofThem();
}
