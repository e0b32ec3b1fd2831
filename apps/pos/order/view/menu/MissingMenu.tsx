import { View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

/** In place of the order screen while there is nothing to sell. */
export function MissingMenu({ isLoaded, error }: { isLoaded: boolean; error: string }) {
  const { colors } = useTheme();
  return (
    <View style={[layout.fill, layout.centered]}>
      {isLoaded && <Text color="secondaryText">No active menus are assigned to this location.</Text>}
      {!isLoaded && !error && <TinySpinner color={colors.loadingIndicator} />}
      {!isLoaded && error !== '' && (
        <DismissibleError style={{ alignSelf: 'center' }}>
          <Text role="alert" color="negativeColor" align="center">
            {customerErrorMessage(error)}
          </Text>
        </DismissibleError>
      )}
    </View>
  );
}
