import type { Fetch } from '@/platform/network';
import { pause } from './clock';
import type { CrashableBackend } from './crashableBackend';
import type { Guest, PrinterMishap, RequestFault } from './script';
import type { Till } from './till';

/** Puts some slow answers beyond the app's time limits, and leaves others within them. */
const SLOW_ANSWER_FACTOR = 3;

const unreachable = () => new TypeError('Network request failed');

/** How often each mishap has come about. */
export type Tally = Record<string, number>;

/** Sits between a till and the world, and springs the script's faults on it. */
export function sabotage(till: Till, backend: CrashableBackend, tally: Tally) {
  const { device, printers } = till;
  const traps: (RequestFault & { outageMs: number })[] = [];
  let cutsPowerWhilePrinting = false;

  function count(mishap: string) {
    tally[mishap] = (tally[mishap] ?? 0) + 1;
  }

  async function spring({ mishap, outageMs }: (typeof traps)[number], send: () => ReturnType<Fetch>) {
    count(mishap);
    if (mishap === 'power cut before the request') till.cutPower();
    if (mishap === 'power cut before the request' || mishap === 'lost request') throw unreachable();

    const response = await send();
    if (mishap === 'slow answer') return pause(outageMs * SLOW_ANSWER_FACTOR).then(() => response);
    if (mishap === 'power cut after the answer') {
      // Within the frames that the app lets pass before it queues a payment's prints.
      void pause(0).then(till.cutPower);
      return response;
    }
    if (mishap === 'power cut before the answer') till.cutPower();
    // What it has just committed must outlive it.
    if (mishap === 'backend crash') backend.crash();
    if (mishap === 'network cut') {
      device.online.set(false);
      void pause(outageMs).then(() => device.online.set(true));
    }
    throw unreachable();
  }

  device.fetch = (url, init) => {
    // Node words a failed request differently from a tablet.
    const send = () => fetch(url, init).catch(() => Promise.reject(unreachable()));
    const place = till.isOn() ? traps.findIndex(({ at }) => url.includes(at)) : -1;
    const [trap] = place < 0 ? [] : traps.splice(place, 1);
    return trap ? spring(trap, send) : send();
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
    /** A trap that the guest's own requests do not spring waits for the next guest's. */
    async beset<Result>({ faults, printerMishap, outageMs }: Guest, serve: () => Promise<Result>) {
      traps.push(...faults.map((fault) => ({ ...fault, outageMs })));
      if (printerMishap) upsetPrinter(printerMishap);
      const result = await serve();
      if (printerMishap) void pause(outageMs).then(mendPrinter);
      return result;
    },
    leave() {
      traps.length = 0;
      cutsPowerWhilePrinting = false;
    },
  };
}
