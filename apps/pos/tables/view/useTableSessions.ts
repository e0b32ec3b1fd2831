import { type TableSessionList, watchTableSessions } from '../data/watchTableSessions';
import { useLiveStore } from './useLiveStore';

/** The restaurant's open sessions, kept current while the screen is shown. Call `refresh` after changing one. */
export function useTableSessions(restaurantId: string, enabled = true) {
  return useLiveStore<TableSessionList>(
    watchTableSessions,
    restaurantId,
    { sessions: null, error: '' },
    enabled,
  );
}
