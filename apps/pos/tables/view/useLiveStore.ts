import { useReducer, useState } from 'react';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type Store } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { useStableCallback } from '@/ui/useStableCallback';

/** What a watch keeps current while the screen is shown. `refresh` makes the change given, and starts the watch afresh. */
export function useLiveStore<State extends object>(
  watch: (restaurantId: string, store: Store<State>) => Unsubscribe,
  restaurantId: string,
  initial: State,
  enabled = true,
  onRefresh: Partial<State> = {},
) {
  const [store] = useState(() => createStore(initial));
  const [restarts, restart] = useReducer((count: number) => count + 1, 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `restarts` is there to restart the watch
  useRefreshEffect(() => {
    if (enabled) return watch(restaurantId, store);
  }, [watch, restaurantId, enabled, store, restarts]);

  const refresh = useStableCallback(() => {
    patchStore(store, onRefresh);
    restart();
  });
  return { ...useStore(store), refresh };
}
