import { setTimeout as pause } from 'node:timers/promises';
import type { TestDevice } from '@/platform/testing/testDevice';
import { unreachable } from '@/platform/testing/testNetwork';
import { seededRandom } from './script';

/** What replaces the order on the screen, with the requests that it depends on. */
const CALLS = {
  'new order': ['open_pos_order_tab', 'save_pos_tab_draft', 'claim_pos_tab_edit'],
  'open ticket': ['get_open_pos_tabs', 'get_pos_tab_draft', 'save_pos_tab_draft', 'claim_pos_tab_edit'],
  swipe: ['get_pos_tab_draft', 'save_pos_tab_draft', 'claim_pos_tab_edit'],
  fire: ['schedule_pos_ticket_fire', 'schedule_pos_ticket_fire', 'save_pos_tab_draft', 'get_pos_tab_draft'],
  lock: ['get_active_day_pos_drafts', 'get_pos_tab_draft', 'claim_pos_tab_edit'],
  'power cut': ['get_active_day_pos_drafts', 'get_pos_tab_draft', 'claim_pos_tab_edit'],
  'other screen': ['get_pos_tab_draft', 'save_pos_tab_draft', 'claim_pos_tab_edit'],
};
const DEEDS = [
  'new order',
  'new order',
  'open ticket',
  'open ticket',
  'swipe',
  'fire',
  'fire',
  'lock',
  'power cut',
  'other screen',
  'other screen',
] as const;
const MISHAPS = ['slow answer', 'slow answer', 'lost request', 'lost answer', 'late request'] as const;

type Fault = { at: string; mishap: (typeof MISHAPS)[number]; ms: number };
export type Step = {
  waitMs: number;
  deed: 'tap' | 'take off' | keyof typeof CALLS;
  faults: Fault[];
};

/**
 * A save that went unheard can arrive once staff have left its order or the power has gone, and set the order back. The
 * till does not promise to notice: it looks again only before it charges an order or sends it off.
 */
const isWithinPromise = ({ at, mishap }: Fault) => at !== 'save_pos_tab_draft' || mishap !== 'late request';

/** Bursts of taps around each change of order, some with a lock or a power cut in their midst. */
export function writeSteps(seed: number): Step[] {
  const random = seededRandom(seed * 7_919);
  const oneOf = <Entry>(entries: readonly Entry[]) => entries[Math.floor(random() * entries.length)] as Entry;
  const steps: Step[] = [];
  const add = (deed: Step['deed'], faults: Fault[] = []) =>
    steps.push({ waitMs: oneOf([0, 0, 0, 5, 20, 60, 120, 300]), deed, faults });

  for (let burst = 0; burst < 3; burst++) {
    const deed = oneOf(DEEDS);
    const faults: Fault[] = [];
    while (random() < 0.45) {
      const fault = { at: oneOf(CALLS[deed]), mishap: oneOf(MISHAPS), ms: oneOf([20, 100, 300, 600]) };
      if (isWithinPromise(fault)) faults.push(fault);
    }
    add(deed, faults);
    while (random() < 0.6) add('tap');
    if (random() < 0.3) add('take off');
    if (random() < 0.6) add(oneOf(['lock', 'power cut', 'other screen', 'other screen']));
    if (random() < 0.3) add('tap');
  }
  return steps;
}

/** Springs each fault on the device's next request that fits. */
export function strikeRequests(device: TestDevice) {
  const passOn = device.fetch;
  let traps: Fault[] = [];
  const late: Promise<unknown>[] = [];
  const underWay = new Set<Promise<unknown>>();

  const strike: typeof passOn = async (url, init) => {
    const trap = traps.find(({ at }) => url.includes(at));
    if (!trap) return passOn(url, init);
    traps = traps.filter((each) => each !== trap);
    const { mishap, ms } = trap;
    if (mishap === 'lost request') throw unreachable();
    const send = () => passOn(url, { ...init, signal: null });
    if (mishap === 'late request') {
      late.push(pause(ms).then(send, () => null));
      throw unreachable();
    }
    const answer = await send();
    if (mishap === 'lost answer') throw unreachable();
    await pause(ms);
    return answer;
  };

  device.fetch = (url, init) => {
    const request = strike(url, init);
    const end = () => void underWay.delete(request);
    underWay.add(request);
    request.then(end, end);
    return request;
  };

  return {
    /** Waits for whatever the till is asking. */
    async answered() {
      while (underWay.size > 0) await Promise.allSettled(underWay).then(() => pause(20));
    },
    add: (faults: readonly Fault[]) => void traps.push(...faults),
    async end() {
      traps = [];
      await Promise.allSettled(late);
    },
  };
}
