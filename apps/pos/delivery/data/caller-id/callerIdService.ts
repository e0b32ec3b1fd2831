import type { Unsubscribe } from '@/lib/listeners';
import { createSerialQueue } from '@/lib/serialQueue';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { optionalNativeModule } from '@/platform/nativeModules';
import { showLargeFailure } from '@/ui/notices/showNotices';
import type { Call } from '../../model/caller';
import { subscribeCallerIdSimulation } from './callerSimulation';

export interface BoxStatus {
  deviceId: string;
  state: string;
  diagnostic?: string;
}

export interface CallerIdEvents {
  onCall: { caller: string };
  onStatus: BoxStatus;
}

export interface CallerIdModule {
  start(): Promise<void>;
  stop(): Promise<void>;
  addListener<Name extends keyof CallerIdEvents>(
    name: Name,
    listener: (event: CallerIdEvents[Name]) => void,
  ): { remove(): void };
}

/** Each is told again once the box has been connected in between. */
const CONNECTION_PROBLEMS = new Map([
  ['permissionDenied', 'Reconnect CID Easy and allow USB access to receive caller IDs.'],
  ['disconnected', 'CID Easy was disconnected. Reconnect its USB cable to receive caller IDs.'],
  ['connectionError', 'Cannot read CID Easy. Close other caller ID apps, then reconnect the device.'],
]);

function problemOf({ state, diagnostic }: BoxStatus): string | undefined {
  if (state !== 'invalidPacket') return CONNECTION_PROBLEMS.get(state);
  const detail = diagnostic ? ` (${diagnostic})` : '';
  return `CID Easy report could not be decoded${detail}. Send a photo of this message to Korvel support.`;
}

// Shared by all runs, so that one run's stop comes before the next one's start.
const inTurn = createSerialQueue();

function listenToBox(box: CallerIdModule, onCall: (call: Call) => void): Unsubscribe {
  const told = new Set<string>();
  let isAlive = true;
  const isListening = () => isAlive && isAppActive();

  function tellOnce(key: string, message: string | undefined) {
    if (!message || !isListening() || told.has(key)) return;
    told.add(key);
    showLargeFailure('Caller ID', message);
  }

  function onStatus(status: BoxStatus) {
    if (status.state !== 'connected')
      return tellOnce(`${status.deviceId}:${status.state}`, problemOf(status));
    for (const state of CONNECTION_PROBLEMS.keys()) told.delete(`${status.deviceId}:${state}`);
  }

  // Decided when its turn comes, by which time the app may have left the foreground.
  const startOrStop = () =>
    void inTurn(() => (isListening() ? box.start() : box.stop())).catch(() =>
      tellOnce('start', 'Cannot start caller ID. Restart Korvel and reconnect CID Easy.'),
    );

  const calls = box.addListener('onCall', ({ caller }) => isListening() && onCall({ phone: caller.trim() }));
  const statuses = box.addListener('onStatus', onStatus);
  const stopFollowingApp = onAppStateChange(startOrStop);
  startOrStop();

  return () => {
    isAlive = false;
    stopFollowingApp();
    calls.remove();
    statuses.remove();
    startOrStop();
  };
}

/** Reports real and simulated calls while the app is in front. A call that comes at another time is not kept. */
export function startCallerId(restaurantId: string, onCall: (call: Call) => void): Unsubscribe {
  const stopSimulated = subscribeCallerIdSimulation((calledId, phone, simulation) => {
    if (calledId !== restaurantId || !isAppActive()) return false;
    onCall({ phone: phone.trim(), simulation });
    return true;
  });
  const box = optionalNativeModule<CallerIdModule>('KorvelCallerId');
  const stopBox = box && listenToBox(box, onCall);
  return () => {
    stopSimulated();
    stopBox?.();
  };
}
