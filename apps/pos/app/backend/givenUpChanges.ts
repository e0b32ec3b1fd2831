/** What has failed for this device but may still reach the backend, by its write number, with when to forget it. */
const givenUp = new Map<string, number>();

/** For `limitMs` the backend may take the change for one that is still awaited. */
export function giveUpChange(write: string, limitMs: number): void {
  givenUp.set(write, Date.now() + limitMs);
}

/** Goes with every request, for the backend to make none of these changes after it. A backend may ignore it. */
export function givenUpChanges(): Record<string, string> {
  for (const [write, forgetAt] of givenUp) if (forgetAt < Date.now()) givenUp.delete(write);
  return givenUp.size > 0 ? { 'x-pos-given-up': [...givenUp.keys()].join() } : {};
}
