import { deferred } from '@/lib/deferred';
import { parseJson } from '@/lib/json';
import { createListeners } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import type { Fetch } from '../network';

export const unreachable = () => new TypeError('Network request failed');

function createHold() {
  const held = deferred();
  const released = deferred();
  async function hold<Value>(value: Value) {
    held.resolve();
    await released.promise;
    return value;
  }
  return { hold, held: held.promise, release: released.resolve };
}

/**
 * A device's way to the backend, and what can go wrong on it. Journeys have the same faults under the same names, in
 * `e2e/support/device.ts`. Of several faults that fit a request, the latest has it to itself.
 */
export function createTestNetwork() {
  let faults: { addressPart: string; handle: Fetch }[] = [];
  const requests = createListeners<[url: string, init?: RequestInit]>();

  /** Hands the requests whose address holds the text to the handler, until the returned function is called. */
  function intercept(addressPart: string, handle: Fetch) {
    const fault = { addressPart, handle };
    faults = [fault, ...faults];
    return () => {
      faults = faults.filter((each) => each !== fault);
    };
  }

  function interceptNext(addressPart: string, handle: Fetch) {
    const end = intercept(addressPart, (url, init) => {
      end();
      return handle(url, init);
    });
  }

  /** Tells the listener of each such request, whatever becomes of it. */
  function onRequests(addressPart: string, listener: (url: string, init?: RequestInit) => unknown) {
    requests.add((url, init) => {
      if (url.includes(addressPart)) listener(url, init);
    });
  }

  const network = {
    online: createStore(true),
    /** The backend itself. Put another in its place for what has no name below. */
    fetch: ((url, init) => fetch(url, init)) as Fetch,

    async request(url: string, init?: RequestInit) {
      if (!network.online.get()) throw unreachable();
      requests.emit(url, init);
      const fault = faults.find(({ addressPart }) => url.includes(addressPart));
      const response = await (fault?.handle ?? network.fetch)(url, init);
      if (!network.online.get()) throw unreachable();
      return response;
    },

    /** The next such request reaches the backend and takes effect, but its answer never arrives. */
    loseNextAnswer: (addressPart: string) =>
      interceptNext(addressPart, async (url, init) => {
        await network.fetch(url, init);
        throw unreachable();
      }),

    /** Such requests never reach the backend, or get the given answer, until the returned function is called. */
    failRequests: (addressPart: string, answer?: Response) =>
      intercept(addressPart, async () => {
        if (!answer) throw unreachable();
        return answer.clone();
      }),

    /** The next such request takes effect at once; its answer arrives when `release` is called. */
    holdNextAnswer(addressPart: string) {
      const { hold, ...control } = createHold();
      interceptNext(addressPart, (url, init) => network.fetch(url, init).then(hold));
      return control;
    },

    /** The next such request is on its way until `release` is called, and takes effect only then. */
    holdNextRequest(addressPart: string) {
      const { hold, ...control } = createHold();
      interceptNext(addressPart, (url, init) => hold(init).then(() => network.fetch(url, init)));
      return control;
    },

    /** The next such request fails on the device, and reaches the backend when the returned function is called. */
    delayNextRequest(addressPart: string) {
      let arrive: (() => Promise<Response>) | undefined;
      interceptNext(addressPart, async (url, init) => {
        arrive = () => network.fetch(url, { ...init, signal: null });
        throw unreachable();
      });
      return () => arrive!();
    },

    /** Does the work before each such request goes on to the backend, until the returned function is called. */
    beforeRequests: (addressPart: string, work: () => unknown) =>
      intercept(addressPart, async (url, init) => {
        await work();
        return network.fetch(url, init);
      }),

    endFaults() {
      faults = [];
    },

    onRequests,

    /** A list that grows with the body of each such request from now on. */
    recordRequests(addressPart: string): unknown[] {
      const bodies: unknown[] = [];
      onRequests(addressPart, (_, init) => bodies.push(parseJson(String(init?.body ?? ''))));
      return bodies;
    },
  };
  return network;
}
