import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { editorColors } from '../editorColors';

/** Says that a required choice has been made. */
export function SelectedMark() {
  const color = editorColors[useTheme().mode].satisfied;
  return (
    <View style={[layout.row, styles.mark]}>
      <CheckCircleIcon size={16} weight="fill" color={color} />
      <Text size={13} weight="medium" color={color}>
        Selected
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ mark: { gap: 4 } });
