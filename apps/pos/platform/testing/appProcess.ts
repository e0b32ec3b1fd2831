import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createListeners } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import type { BuildSettings } from '../buildSettings';
import type { NativeModuleName } from '../nativeModules';
import { createTestNetwork } from './testNetwork';

/** What a tablet keeps, and what surrounds it, from one run of the app to the next. */
export function createHardware(backendUrl = '') {
  let folder: string | undefined;
  return Object.assign(createTestNetwork(), {
    settings: {
      backendUrl,
      backendKey: 'korvel-local-public-key',
      webApiOrigin: backendUrl,
    } as BuildSettings,
    keyValue: new Map<string, string>(),
    secureStore: new Map<string, string>(),
    nativeModules: {} as Partial<Record<NativeModuleName, object>>,
    dropSockets: createListeners(),
    /** They stay open, but hear nothing any more. */
    deafenSockets: createListeners(),
    databasePath(name: string) {
      folder ??= mkdtempSync(join(tmpdir(), 'korvel-device-'));
      return join(folder, name);
    },
    wipeDatabases() {
      if (folder) rmSync(folder, { recursive: true, force: true });
      folder = undefined;
    },
  });
}

export type Hardware = ReturnType<typeof createHardware>;

/** One run of the app under Node. The Node twins of the platform modules bind to it when they are loaded. */
export function createAppProcess(hardware: Hardware) {
  let alive = true;
  const killed = createListeners();
  const appState = createStore('active');
  const never = new Promise<never>(() => {});
  return {
    hardware,
    appState,
    values: new Map<string, unknown>(),
    onKill: killed.add,
    isAlive: () => alive,
    /** Input and output of a killed process neither starts nor answers. */
    async whileAlive<Result>(work: () => Result | Promise<Result>): Promise<Result> {
      if (!alive) return never;
      try {
        return await work();
      } finally {
        if (!alive) await never;
      }
    },
    kill() {
      if (!alive) return;
      alive = false;
      // Its periodic work stops as it would in the background.
      appState.set('background');
      killed.emit();
    },
  };
}

export type AppProcess = ReturnType<typeof createAppProcess>;

// Kept outside the module, which is loaded anew for every process.
const slot = globalThis as { korvelLoadingProcess?: AppProcess };

export function setLoadingProcess(process: AppProcess) {
  slot.korvelLoadingProcess = process;
}

export function loadingProcess(): AppProcess {
  slot.korvelLoadingProcess ??= createAppProcess(createHardware());
  return slot.korvelLoadingProcess;
}
