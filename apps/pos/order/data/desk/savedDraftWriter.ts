import { type Deferred, deferred } from '@/lib/deferred';

/**
 * Writes one draft at a time. Of the drafts that wait under one key only the newest is written, and a draft
 * equal to the last one written is not written again.
 */
export function createQueuedSavedDraftWriter<Draft>(
  write: (draft: Draft) => Promise<unknown>,
  keyOf: (draft: Draft) => string,
) {
  const waiting = new Map<string, { draft: Draft; outcome: Deferred<void> }>();
  let lastWritten: string | null = null;
  let draining = false;

  async function writeIfChanged(draft: Draft) {
    const text = JSON.stringify(draft);
    if (text === lastWritten) return;
    // A write that fails may still have arrived, so nothing is known until one succeeds.
    lastWritten = null;
    await write(draft);
    lastWritten = text;
  }

  async function drain() {
    draining = true;
    for (const [key, { draft, outcome }] of waiting) {
      waiting.delete(key);
      await writeIfChanged(draft).then(outcome.resolve, outcome.reject);
    }
    draining = false;
  }

  function submit(draft: Draft): Promise<void> {
    const key = keyOf(draft);
    const outcome = waiting.get(key)?.outcome ?? deferred();
    waiting.set(key, { draft, outcome });
    if (!draining) void drain();
    return outcome.promise;
  }

  return {
    submit,
    isWritten: (draft: Draft) => JSON.stringify(draft) === lastWritten,
    /** For when something else has been stored since. */
    forgetWritten() {
      lastWritten = null;
    },
  };
}
