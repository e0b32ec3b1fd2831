/** Whether so much time has passed since then. If that moment is yet to come, the device's clock was set back: yes. */
export function hasPassed(since: number, durationMs: number): boolean {
  const elapsedMs = Date.now() - since;
  return elapsedMs < 0 || elapsedMs >= durationMs;
}
