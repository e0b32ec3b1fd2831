import { useEffect, useReducer, useState } from 'react';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { useScreenRefreshActive } from '@/ui/screens/screenVisibility';
import { type TableSessionList, watchTableSessions } from '../data/watchTableSessions';

/** The restaurant's open sessions, kept current while the screen is shown. Call `refresh` after changing one. */
export function useTableSessions(restaurantId: string, enabled = true) {
  const [list] = useState(() => createStore<TableSessionList>({ sessions: [], error: '' }));
  const [restarts, refresh] = useReducer((count: number) => count + 1, 0);
  const isRunning = useScreenRefreshActive() && enabled;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `restarts` is there to restart the watch
  useEffect(() => {
    if (isRunning) return watchTableSessions(restaurantId, list);
  }, [restaurantId, isRunning, list, restarts]);

  return { ...useStore(list), refresh };
}
