import { StatusBar } from 'expo-status-bar';
import { FlaskIcon } from 'phosphor-react-native/src/icons/Flask';
import { WifiSlashIcon } from 'phosphor-react-native/src/icons/WifiSlash';
import { useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useTestMode } from '@/session/view/useTestMode';
import { OFFLINE_STATUS } from '@/ui/OfflineState';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { usePosOffline } from '@/ui/usePosOffline';

/** In the place of the status bar, however high that is. */
export const stripHeight = (topInset: number) => Math.max(topInset, 25);

function bannerText(offline: boolean, testMode: boolean, windowWidth: number): string {
  if (offline) return testMode ? `${OFFLINE_STATUS} · Test mode` : OFFLINE_STATUS;
  return windowWidth >= 1100
    ? 'Test mode is enabled. You’re viewing test payment data for this location.'
    : 'Test mode is enabled';
}

/** Says, in the status bar's place, when what staff see is not live data. */
export function PosTestModeBanner({ restaurantId }: { restaurantId: string }) {
  const styles = useStyles();
  const { testModeBannerText: color } = useTheme().colors;
  const insets = useSafeAreaInsets();
  const { width } = useWindowDimensions();
  const testMode = useTestMode(restaurantId);
  const offline = usePosOffline();
  if (!testMode && !offline) return null;

  const clearOfSystemIcons = width >= 768 ? 180 : 80;
  const overStatusBar = {
    height: stripHeight(insets.top),
    marginTop: -insets.top,
    marginLeft: -insets.left,
    marginRight: -insets.right,
    paddingLeft: Math.max(insets.left, clearOfSystemIcons),
    paddingRight: Math.max(insets.right, clearOfSystemIcons),
  };
  return (
    <View aria-live="polite" style={[styles.strip, overStatusBar]}>
      <StatusBar style="light" />
      {offline ? <WifiSlashIcon size={16} color={color} /> : <FlaskIcon size={20} color={color} />}
      <Text size={14} lineHeight={20} color={color} align="center" numberOfLines={1} style={styles.text}>
        {bannerText(offline, testMode, width)}
      </Text>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    backgroundColor: colors.testModeBannerBackground,
  },
  text: { flexShrink: 1 },
}));
