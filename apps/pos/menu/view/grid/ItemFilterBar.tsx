import { MagnifyingGlassIcon } from 'phosphor-react-native/src/icons/MagnifyingGlass';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { TextField } from '@/ui/inputs/TextField';
import { layout } from '@/ui/layout';
import { fonts } from '@/ui/theme/fonts';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

interface ItemFilterBarProps {
  value: string;
  onChangeText(text: string): void;
}

export function ItemFilterBar({ value, onChangeText }: ItemFilterBarProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  return (
    <View style={[layout.row, styles.bar]}>
      <MagnifyingGlassIcon size={20} color={colors.iconColor} />
      <TextField
        aria-label="Filter items"
        placeholder="Filter items"
        placeholderTextColor={colors.secondaryText}
        selectionColor={colors.primaryUI}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="done"
        value={value}
        onChangeText={onChangeText}
        style={styles.field}
      />
      {value !== '' && (
        <Touchable aria-label="Clear filter" hitSlop={12} onPress={() => onChangeText('')}>
          <XCircleIcon size={20} weight="fill" color={colors.secondaryText} />
        </Touchable>
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  bar: {
    height: 45,
    paddingHorizontal: 14,
    gap: 10,
    borderRadius: 23,
    borderWidth: 1,
    backgroundColor: dark ? 'rgba(255, 255, 255, 0.10)' : 'rgba(255, 255, 255, 0.50)',
    borderColor: dark ? 'rgba(255, 255, 255, 0.10)' : 'rgba(255, 255, 255, 0.80)',
  },
  field: {
    flex: 1,
    height: '100%',
    padding: 0,
    fontFamily: fonts.regular,
    fontSize: 15,
    color: colors.primaryText,
  },
}));
