import { createListeners, type Listeners, type Unsubscribe } from '@/lib/listeners';
import { type ProbeLoop, startProbeLoop } from './connectionProbe';
import { backendKey, backendUrl } from './settings';

const changes = createListeners();
const reconnects = createListeners();
let offline = false;
let answers = 0;
let loop: ProbeLoop | null = null;

function setOffline(next: boolean) {
  if (next === offline) return;
  offline = next;
  changes.emit();
  if (!next) reconnects.emit();
}

/** The backend is probed for as long as anybody listens. */
function listen(listeners: Listeners, listener: () => void): Unsubscribe {
  const remove = listeners.add(listener);
  if (backendUrl() && backendKey()) {
    loop ??= startProbeLoop({ isOffline: isPosOffline, setOffline, answerCount: () => answers });
  }
  return () => {
    remove();
    if (changes.count() + reconnects.count() > 0) return;
    loop?.stop();
    loop = null;
  };
}

export const isPosOffline = (): boolean => offline;

/** Offline, a read fails at once, so that what the device has is shown without a wait. */
export function whenOnline<Result>(read: () => Promise<Result>): Promise<Result> {
  return isPosOffline() ? Promise.reject(new Error('Connection unavailable.')) : read();
}

export const subscribePosConnection = (listener: () => void): Unsubscribe => listen(changes, listener);

export const onPosReconnect = (listener: () => void): Unsubscribe => listen(reconnects, listener);

/** Asks for a probe soon. Cheap enough to call after every failure. */
export function checkPosConnection(): void {
  loop?.probeSoon();
}

export function reportPosConnected(): void {
  answers += 1;
  setOffline(false);
}
