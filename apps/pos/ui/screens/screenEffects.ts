import { createContext, type DependencyList, useContext, useEffect } from 'react';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';

export interface ScreenFlags {
  visible: boolean;
  refreshActive: boolean;
}

type Effect = () => Unsubscribe | undefined;

/** The flags of `screenVisibility.ts` as last drawn. Following them here redraws nothing when screens are switched. */
export const ScreenFlagsContext = createContext<ReadableStore<ScreenFlags>>(
  createStore({ visible: true, refreshActive: true }),
);

function useEffectWhile(flag: keyof ScreenFlags, effect: Effect, dependencies: DependencyList) {
  const flags = useContext(ScreenFlagsContext);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caller lists what its effect depends on
  useEffect(
    () =>
      storeEffect(
        flags,
        (state) => [state[flag]],
        (state) => (state[flag] ? effect() : undefined),
      ),
    [flags, flag, ...dependencies],
  );
}

/** An effect that runs while the screen is shown, and is cleaned up when it is hidden. */
export function useVisibleEffect(effect: Effect, dependencies: DependencyList): void {
  useEffectWhile('visible', effect, dependencies);
}

/** The same for loads and watches, which begin just after the screen has been shown. */
export function useRefreshEffect(effect: Effect, dependencies: DependencyList): void {
  useEffectWhile('refreshActive', effect, dependencies);
}
