import { patchStore } from '@/lib/store';
import type { ScriptUpdateService } from '../../scriptUpdateService';
import { savedStore } from '../savedStore';
import { isNetworkCut, tablet } from '../tablet';

type UpdateIds = Record<'published' | 'downloaded' | 'running', string | null>;

const scriptUpdateIds = savedStore<UpdateIds>('script-updates', {
  published: null,
  downloaded: null,
  running: null,
});

// As on a tablet, any start of the app runs the newest bundle that has been downloaded.
patchStore(scriptUpdateIds, { running: scriptUpdateIds.get().downloaded });

function published(): string | null {
  if (isNetworkCut.get()) throw new TypeError('Network request failed');
  return scriptUpdateIds.get().published;
}

export const simulatedScriptUpdates: ScriptUpdateService = {
  isEnabled: true,
  runningUpdateId: scriptUpdateIds.get().running,
  pendingKey() {
    const { downloaded, running } = scriptUpdateIds.get();
    return downloaded === running ? null : downloaded;
  },
  isBusy: () => false,
  subscribe: scriptUpdateIds.subscribe,
  check: async () => published() !== scriptUpdateIds.get().running,
  fetch: async () => patchStore(scriptUpdateIds, { downloaded: published() }),
  reload: async () => tablet.restart(),
};

export const publishScriptUpdate = () => patchStore(scriptUpdateIds, { published: crypto.randomUUID() });
