import { type ComponentType, useEffect } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { loadSkia } from '@/platform/skia/loadSkia';
import { Action } from '../buttons/Action';
import { layout } from '../layout';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';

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
    const { colors } = useTheme();
    const { Screen, failed } = useStore(loaded);
    useEffect(() => void load(), []);
    if (Screen) return <Screen {...props} />;
    return (
      <View style={[layout.fill, layout.centered, styles.waiting]}>
        {failed ? (
          <>
            <Text color="secondaryText">This screen could not be opened.</Text>
            <Action label="Try again" onPress={load} />
          </>
        ) : (
          <ActivityIndicator color={colors.loadingIndicator} />
        )}
      </View>
    );
  };
}

const styles = StyleSheet.create({ waiting: { gap: 16 } });
