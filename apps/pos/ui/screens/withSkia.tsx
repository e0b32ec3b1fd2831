import { type ComponentType, useEffect } from 'react';
import { View } from 'react-native';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { loadSkia } from '@/platform/skia/loadSkia';
import { LoadingIndicator } from '../LoadingIndicator';
import { layout } from '../layout';
import { ScreenFailure } from './ScreenFailure';

/**
 * A screen that draws with Skia. It is imported only when first shown, after the engine, so that neither slows
 * the app's start. Whatever it imports may use Skia freely; nothing else may, and the linter sees to that.
 */
export function withSkia<Props extends object>(importScreen: () => Promise<ComponentType<Props>>) {
  const loaded = createStore<{ Screen?: ComponentType<Props>; failed?: boolean }>({});

  async function load() {
    if (loaded.get().Screen) return;
    loaded.set({});
    try {
      await loadSkia();
      loaded.set({ Screen: await importScreen() });
    } catch (error) {
      console.warn('[Drawing] could not load', error);
      loaded.set({ failed: true });
    }
  }

  return function SkiaScreen(props: Props) {
    const { Screen, failed } = useStore(loaded);
    useEffect(() => void load(), []);
    if (Screen) return <Screen {...props} />;
    if (failed) return <ScreenFailure onRetry={load} />;
    return (
      <View style={[layout.fill, layout.centered]}>
        <LoadingIndicator />
      </View>
    );
  };
}
