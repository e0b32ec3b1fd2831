import { useReducer, useState } from 'react';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, type Store } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { useRefreshEffect } from '@/ui/screens/screenEffects';

/** What a watch keeps current while the screen is shown. `refresh` starts the watch afresh. */
export function useLiveStore<State extends object>(
  watch: (restaurantId: string, store: Store<State>) => Unsubscribe,
  restaurantId: string,
  initial: State,
  enabled = true,
) {
  const [store] = useState(() => createStore(initial));
  const [restarts, refresh] = useReducer((count: number) => count + 1, 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `restarts` is there to restart the watch
  useRefreshEffect(() => {
    if (enabled) return watch(restaurantId, store);
  }, [watch, restaurantId, enabled, store, restarts]);

  return { ...useStore(store), refresh };
}
