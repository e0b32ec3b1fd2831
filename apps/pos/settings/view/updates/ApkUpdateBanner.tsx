import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { ApkUpdateState } from '../../data/updates/apkInstall';
import { isInstalling } from '../../data/updates/apkUpdates';
import { apkUpdates } from '../../data/updates/appUpdates';

function progressOf(state: ApkUpdateState): string | null {
  if (isInstalling(state)) return 'Installing new version…';
  return state.phase === 'downloading' ? 'Preparing new version…' : null;
}

export function ApkUpdateBanner() {
  const styles = useStyles();
  const { top } = useSafeAreaInsets();
  const message = useStore(apkUpdates.state, progressOf);
  if (!message) return null;
  return (
    <View aria-live="polite" style={[layout.centered, styles.strip, { top }]}>
      <Text size={12} lineHeight={16} color="testModeBannerText" numberOfLines={1}>
        {message}
      </Text>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  strip: {
    position: 'absolute',
    left: 0,
    right: 0,
    height: 20,
    zIndex: 21000,
    backgroundColor: colors.testModeBannerBackground,
    pointerEvents: 'none',
  },
}));
