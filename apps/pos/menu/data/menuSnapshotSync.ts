import type { MenuSnapshot } from '../model/menuSnapshot';
import { isMenuSnapshot } from '../model/menuValidation';
import { fetchMenuSnapshot } from './menuSnapshotFetch';
import { loadMenuSnapshot, saveMenuSnapshot } from './menuSnapshotStore';

type CacheErrorListener = (error: unknown) => void;

/** Fetches the menu and caches it. A broken cache is reported, but never costs the caller the menu. */
export async function syncMenuSnapshot(
  restaurantId: string,
  onCacheError?: CacheErrorListener,
): Promise<MenuSnapshot> {
  const snapshot = await fetchMenuSnapshot(restaurantId);
  await saveMenuSnapshot(snapshot).catch((error: unknown) => {
    console.warn('POS menu cache write failed', error);
    onCacheError?.(error);
  });
  return snapshot;
}

/** Answers with the cached menu as soon as it is read; the fresh one follows in `refresh`. */
export async function getMenuSnapshotThenRefresh(
  restaurantId: string,
  onFresh?: (snapshot: MenuSnapshot) => void,
  onCacheError?: CacheErrorListener,
): Promise<{ cached: MenuSnapshot | null; refresh: Promise<MenuSnapshot> }> {
  const stored = await loadMenuSnapshot(restaurantId).catch((error: unknown) => {
    console.warn('POS menu cache read failed', error);
    onCacheError?.(error);
    return null;
  });
  const refresh = syncMenuSnapshot(restaurantId, onCacheError).then((fresh) => {
    onFresh?.(fresh);
    return fresh;
  });
  return { cached: isMenuSnapshot(stored) ? stored : null, refresh };
}
