import { keepTrying } from '@/backend/keepTrying';
import { onPosReconnect } from '@/backend/posConnection';
import { errorMessage } from '@/lib/errors';
import { createLatestRequest } from '@/lib/latestRequest';
import { createListeners, type Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { singleFlight } from '@/lib/singleFlight';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { showLargeFailure } from '@/ui/notices/showNotices';
import type { MenuSnapshot } from '../model/menuSnapshot';
import { saveMenuSnapshot } from './menuSnapshotStore';
import { getMenuSnapshotThenRefresh, syncMenuSnapshot } from './menuSnapshotSync';

/** The error matters only while there is no snapshot to show. */
type MenuState = { snapshot: MenuSnapshot | null; error: string };

export type LiveMenu = ReturnType<typeof createLiveMenu>;

/** The menu that the till sells from: the cached copy at once, then the fresh one. */
export function createLiveMenu(restaurantId: string) {
  const store = createStore<MenuState>({ snapshot: null, error: '' });
  const reloads = createListeners();
  let hasWarnedOfCache = false;

  function warnOfCache() {
    if (hasWarnedOfCache) return;
    hasWarnedOfCache = true;
    const message =
      'The local menu cache could not be accessed. Keep the POS online; restart the app when practical to restore offline access.';
    showLargeFailure('Offline menu unavailable', message);
  }

  function showFresh(snapshot: MenuSnapshot) {
    patchStore(store, { snapshot, error: '' });
    reloads.emit();
  }

  const loadMenu = singleFlight(async () => {
    const { cached, refresh: fresh } = await getMenuSnapshotThenRefresh(restaurantId, undefined, warnOfCache);
    if (!store.get().snapshot) patchStore(store, { snapshot: cached });
    showFresh(await fresh);
  });

  function showFailure(failure: unknown) {
    // Offline, the spinner stays until an attempt gets through.
    const error = isConnectionError(failure)
      ? ''
      : errorMessage(failure, 'The POS menu could not be loaded.');
    patchStore(store, { error });
  }

  function start(): Unsubscribe {
    const loads = createLatestRequest();
    const load = () => keepTrying(loadMenu, loads.begin(), showFailure);
    const stopReloading = onPosReconnect(load);
    load();
    return () => {
      loads.cancel();
      stopReloading();
    };
  }

  /** Changes the snapshot in use, and the cached one with it. */
  function patch(change: (snapshot: MenuSnapshot) => MenuSnapshot) {
    const { snapshot } = store.get();
    const changed = snapshot && change(snapshot);
    if (!changed || changed === snapshot) return;
    patchStore(store, { snapshot: changed });
    saveMenuSnapshot(changed).catch(() => undefined);
  }

  return {
    restaurantId,
    state: store as ReadableStore<MenuState>,
    start,
    patch,
    refresh: async () => showFresh(await syncMenuSnapshot(restaurantId)),
    /** A fresh snapshot has replaced the one in use, and every patch with it. */
    onReload: reloads.add,
  };
}
