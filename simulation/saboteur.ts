import { deferred } from '@/lib/deferred';
import type { Fetch } from '@/platform/network';
import { unreachable } from '@/platform/testing/testNetwork';
import { pause } from './clock';
import type { CrashableBackend } from './crashableBackend';
import type { Guest, PrinterMishap, RequestFault } from './script';
import type { Till } from './till';

/** Puts some slow answers beyond the app's time limits, and leaves others within them. */
const SLOW_ANSWER_FACTOR = 3;
/** Well past every time limit of the app. */
const LATEST_ARRIVAL_MS = 45_000;
/** The requests that charge the saved draft: just before one of these, a late request does the most harm. */
const ACTS_ON_DRAFT = /complete_pos_|submit_pos_pay_later|paylink$/;

/** How often each mishap has come about. */
export type Tally = Record<string, number>;
export type Saboteur = ReturnType<typeof sabotage>;

/** Sits between a till and the world, and springs the script's faults on it. */
export function sabotage(till: Till, backend: CrashableBackend, tally: Tally) {
  const { device, printers } = till;
  const passOn = device.fetch;
  const traps: (RequestFault & { outageMs: number })[] = [];
  const lateRequests = new Set<() => Promise<unknown>>();
  let outages = 0;
  let cutsPowerWhilePrinting = false;
  let struck: string[] = [];

  function count(mishap: string, at?: string) {
    tally[mishap] = (tally[mishap] ?? 0) + 1;
    struck.push(at ? `${mishap} at ${at}` : mishap);
  }

  async function cutNetwork(meanwhile: () => Promise<unknown>) {
    outages += 1;
    device.online.set(false);
    await meanwhile();
    outages -= 1;
    device.online.set(outages === 0);
  }

  /** The request is on the wire, and arrives whether or not the app is still waiting for it. */
  function holdBack(send: () => ReturnType<Fetch>) {
    const due = deferred();
    const answer = Promise.race([due.promise, pause(LATEST_ARRIVAL_MS)]).then(send);
    const arrived = answer.catch(() => null).then(() => lateRequests.delete(letArrive));
    function letArrive(): Promise<unknown> {
      due.resolve();
      return arrived;
    }
    lateRequests.add(letArrive);
    return answer;
  }

  async function spring({ mishap, at, outageMs }: (typeof traps)[number], url: string, init?: RequestInit) {
    count(mishap, at);
    if (mishap === 'late request') return holdBack(() => passOn(url, { ...init, signal: null }));
    if (mishap === 'power cut before the request') till.cutPower();
    if (mishap === 'power cut before the request' || mishap === 'lost request') throw unreachable();

    if (mishap === 'lock') {
      till.lock();
      return passOn(url, init);
    }

    const response = await passOn(url, init);
    if (mishap === 'slow answer') return pause(outageMs * SLOW_ANSWER_FACTOR).then(() => response);
    if (mishap === 'power cut after the answer') {
      // Within the frames that the app lets pass before it queues a payment's prints.
      void pause(0).then(till.cutPower);
      return response;
    }
    if (mishap === 'power cut before the answer') till.cutPower();
    // What it has just committed must outlive it.
    if (mishap === 'backend crash') backend.crash();
    if (mishap === 'network cut') void cutNetwork(() => pause(outageMs));
    throw unreachable();
  }

  device.fetch = async (url, init) => {
    if (ACTS_ON_DRAFT.test(url)) await Promise.all([...lateRequests].map((letArrive) => letArrive()));
    const place = till.isOn() ? traps.findIndex(({ at }) => url.includes(at)) : -1;
    const [trap] = place < 0 ? [] : traps.splice(place, 1);
    return trap ? spring(trap, url, init) : passOn(url, init);
  };

  printers.received.subscribe(() => {
    if (!cutsPowerWhilePrinting || printers.received.get().at(-1)?.printer !== 'kitchen') return;
    cutsPowerWhilePrinting = false;
    till.cutPower();
  });

  function mendPrinter() {
    printers.set('kitchen', { fault: 'none' });
    printers.plugIn('kitchen', { permitted: true });
  }

  function upsetPrinter(mishap: PrinterMishap) {
    count(`printer: ${mishap}`);
    if (mishap === 'power cut while printing') cutsPowerWhilePrinting = true;
    else if (mishap === 'unplugged') printers.unplug('kitchen');
    else printers.set('kitchen', { fault: mishap });
  }

  return {
    cutNetwork,
    /** Ahead of the script's own faults. */
    strikeNext: (fault: RequestFault) => void traps.unshift({ ...fault, outageMs: 0 }),
    /** Answers what struck meanwhile. A trap that the guest's own requests do not spring waits for the next guest's. */
    async beset({ faults, twist, printerMishap, outageMs }: Guest, serve: () => Promise<void>) {
      struck = [];
      traps.push(...faults.map((fault) => ({ ...fault, outageMs })));
      if (twist) count(twist);
      if (printerMishap) upsetPrinter(printerMishap);
      await serve().catch((cause: unknown) => {
        throw new Error(`${till.name} is stuck after: ${struck.join(', ')}`, { cause });
      });
      if (printerMishap) void pause(outageMs).then(mendPrinter);
      return struck;
    },
    leave() {
      traps.length = 0;
      cutsPowerWhilePrinting = false;
    },
  };
}
