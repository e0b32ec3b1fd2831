const KEPT_MS = 60_000;

/**
 * Answers a repeat of a call as the call itself, so that its change is made once. A tablet's network layer sends a request
 * again by itself when the connection breaks under it, and the app hears only the second answer.
 */
export function createRepeatedCalls() {
  // In the order of their beginning.
  const begun = new Map<string, { at: number; answer: Promise<string> }>();

  return (id: string, call: () => Promise<string>): Promise<string> => {
    for (const [oldId, { at }] of begun) {
      if (at > Date.now() - KEPT_MS) break;
      begun.delete(oldId);
    }
    const earlier = begun.get(id);
    if (earlier) return earlier.answer;
    const answer = call();
    begun.set(id, { at: Date.now(), answer });
    // What was refused has changed nothing, and the app may mean to ask again.
    answer.catch(() => begun.delete(id));
    return answer;
  };
}
