import { WifiSlashIcon } from 'phosphor-react-native/src/icons/WifiSlash';
import { StyleSheet, View } from 'react-native';
import { SmallText, Text } from './Text';
import { useTheme } from './theme/useTheme';

export const OFFLINE_STATUS = 'Device is offline';

/** Stands in for data that a screen cannot load while offline. */
export function OfflineState() {
  const { colors } = useTheme();
  return (
    <View aria-live="polite" style={styles.placeholder}>
      <WifiSlashIcon size={23} color={colors.secondaryText} />
      <Text weight="medium" align="center">
        {OFFLINE_STATUS}
      </Text>
      <SmallText align="center">This view will resume automatically when connected.</SmallText>
    </View>
  );
}

const styles = StyleSheet.create({
  placeholder: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 24 },
});
