import type { Tab } from '../model/tab';
import type { TabDraftContent } from '../model/tabDraft';
import { queueTabEditRequest } from './tabDraftWrites';

type UnsavedDraft = { tab: Tab; draft: TabDraftContent };

let current = (): UnsavedDraft | null => null;

/** The order screen keeps what it could not save while it is hidden or locked away, so this is never taken back. */
export function reportUnsavedDraftWith(source: () => UnsavedDraft | null): void {
  current = source;
}

/** Waits for the saves that are under way, and answers the order that the backend is still not known to have. */
export async function findUnsavedDraft(): Promise<UnsavedDraft | null> {
  return current() && queueTabEditRequest(async () => current());
}
