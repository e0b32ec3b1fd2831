import type { CallerIdEvents, CallerIdModule } from '@/delivery/data/caller-id/callerIdService';
import { createListeners, type Listeners } from '@/lib/listeners';
import { patchStore } from '@/lib/store';
import { savedStore } from './savedStore';

export type BoxFault = 'none' | 'permissionDenied' | 'connectionError' | 'invalidPacket' | 'startFails';

const DEVICE_ID = 'cid-easy-1';

const events: { [Name in keyof CallerIdEvents]: Listeners<[CallerIdEvents[Name]]> } = {
  onCall: createListeners(),
  onStatus: createListeners(),
};
let isStarted = false;

export const callerIdBox = savedStore('caller-id', { pluggedIn: true, fault: 'none' as BoxFault });

function report(state: string, diagnostic?: string) {
  if (isStarted) events.onStatus.emit({ deviceId: DEVICE_ID, state, diagnostic });
}

const isUnreadable = (fault: BoxFault) => fault === 'permissionDenied' || fault === 'connectionError';

function connect() {
  const { pluggedIn, fault } = callerIdBox.get();
  if (pluggedIn) report(isUnreadable(fault) ? fault : 'connected');
}

/** The driver of the caller ID box. It reports nothing unless it has been started. */
export const simulatedCallerId: CallerIdModule = {
  async start() {
    if (callerIdBox.get().fault === 'startFails') throw new Error('The USB service is not available.');
    isStarted = true;
    connect();
  },
  async stop() {
    isStarted = false;
  },
  addListener: (name, listener) => ({ remove: events[name].add(listener) }),
};

export const phoneLine = {
  /** The empty text is a withheld number. Answers whether the call reached the app. */
  ring(caller: string): boolean {
    const { pluggedIn, fault } = callerIdBox.get();
    if (!isStarted || !pluggedIn || isUnreadable(fault)) return false;
    if (fault === 'invalidPacket') {
      report(fault, 'checksum mismatch');
      return false;
    }
    events.onCall.emit({ caller });
    return true;
  },
  unplug() {
    patchStore(callerIdBox, { pluggedIn: false });
    report('disconnected');
  },
  plugIn() {
    patchStore(callerIdBox, { pluggedIn: true });
    connect();
  },
  setFault(fault: BoxFault) {
    patchStore(callerIdBox, { fault });
    connect();
  },
};
