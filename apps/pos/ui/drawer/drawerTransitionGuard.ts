/** Keeps the late end of an exit from closing a drawer that has been reopened or removed since. */
export function createDrawerTransitionGuard() {
  let generation = 0;
  let closing = false;
  return {
    get closing() {
      return closing;
    },
    invalidate(): void {
      closing = false;
      generation += 1;
    },
    /** The close's request number, or null when a close is already in progress. */
    beginClose(): number | null {
      if (closing) return null;
      closing = true;
      generation += 1;
      return generation;
    },
    /** Whether that close is still the one in progress, which it then ends. */
    finishClose(request: number): boolean {
      if (!closing || request !== generation) return false;
      closing = false;
      return true;
    },
  };
}
