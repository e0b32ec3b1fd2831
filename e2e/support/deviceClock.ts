declare global {
  /** Jumps ahead, and runs once each timer that came due on the way. */
  function skipTime(ms: number): Promise<void>;
}

/**
 * Runs in the page before the app does. Time passes at its normal pace from another date, and can jump ahead; the
 * jumps survive a restart. Frames and animations are left alone.
 */
export function installDeviceClock(startOffsetMs: number): void {
  if (!location.protocol.startsWith('http')) return;
  const KEY = 'journey:clock-offset';
  const LONGEST_WAIT_FOR_ANSWERS_MS = 4_000;
  let offset = Number(localStorage.getItem(KEY) ?? startOffsetMs);

  const RealDate = Date;
  const now = () => RealDate.now() + offset;
  window.Date = new Proxy(RealDate, {
    construct: (target, args, subclass) => Reflect.construct(target, args.length ? args : [now()], subclass),
    get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
  });

  const realSetTimeout = window.setTimeout.bind(window);
  const realClearTimeout = window.clearTimeout.bind(window);
  const timers = new Map<number, { dueAt: number; handle: number; fire(): void }>();
  let lastId = 1e9;

  function arm(id: number, delayMs: number, fire: () => void) {
    timers.set(id, { dueAt: now() + delayMs, handle: realSetTimeout(fire, delayMs), fire });
  }
  function clear(id: number) {
    realClearTimeout(timers.get(id)?.handle ?? id);
    timers.delete(id);
  }
  const scheduler =
    (repeats: boolean) =>
    (callback: (...args: unknown[]) => void, delayMs = 0, ...args: unknown[]) => {
      const id = ++lastId;
      arm(id, delayMs, function fire() {
        if (repeats) arm(id, delayMs, fire);
        else timers.delete(id);
        callback(...args);
      });
      return id;
    };

  let requestsInFlight = 0;
  const realFetch = window.fetch.bind(window);
  async function countedFetch(...args: Parameters<typeof fetch>) {
    requestsInFlight += 1;
    try {
      const response = await realFetch(...args);
      await response.clone().arrayBuffer();
      return response;
    } finally {
      // A moment later, so that the answer has reached its caller.
      realSetTimeout(() => {
        requestsInFlight -= 1;
      }, 10);
    }
  }

  async function skipTime(ms: number) {
    // A request that happens to be under way should not time out because of the jump.
    const giveUpAt = now() + LONGEST_WAIT_FOR_ANSWERS_MS;
    while (requestsInFlight > 0 && now() < giveUpAt) await new Promise((next) => realSetTimeout(next, 10));
    offset += ms;
    localStorage.setItem(KEY, String(offset));
    for (const [id, { dueAt, fire }] of [...timers].sort(([, a], [, b]) => a.dueAt - b.dueAt)) {
      clear(id);
      arm(id, Math.max(0, dueAt - now()), fire);
    }
    await new Promise((next) => realSetTimeout(next, 10));
  }

  Object.assign(window, {
    setTimeout: scheduler(false),
    setInterval: scheduler(true),
    clearTimeout: clear,
    clearInterval: clear,
    fetch: countedFetch,
    skipTime,
    pendingTimerCount: () => timers.size,
  });
}
