import { onTestFinished, vi } from 'vitest';
import { createSerialQueue } from '@/lib/serialQueue';
import {
  type AppProcess,
  createAppProcess,
  createHardware,
  loadingProcess,
  setLoadingProcess,
} from './appProcess';

// Modules bind to whichever process is loading, so two must not load at once.
const inTurn = createSerialQueue();

function controlsOf(current: () => AppProcess | undefined) {
  return {
    setAppState: (state: 'active' | 'inactive' | 'background') => current()?.appState.set(state),
  };
}

/** The device that modules imported at the top of a test file run on. */
export const defaultDevice = (() => {
  const process = loadingProcess();
  return Object.assign(
    process.hardware,
    controlsOf(() => process),
  );
})();

/**
 * A tablet of this test's own. Each `start` kills the app that was running, as a power cut would, and loads
 * fresh copies of the given modules over the same storage:
 *
 *     const { getPosDeviceId } = await device.start(() => import('@/backend/deviceId'));
 */
export function testDevice(backendUrl?: string) {
  const hardware = createHardware(backendUrl);
  let process: AppProcess | undefined;
  onTestFinished(() => {
    process?.kill();
    hardware.wipeDatabases();
  });
  return Object.assign(
    hardware,
    controlsOf(() => process),
    {
      kill: () => process?.kill(),
      start: <Modules>(load: () => Promise<Modules>) =>
        inTurn(() => {
          process?.kill();
          process = createAppProcess(hardware);
          setLoadingProcess(process);
          vi.resetModules();
          return load();
        }),
    },
  );
}

export type TestDevice = ReturnType<typeof testDevice>;
