/*
 * Draws the search field of the toolbar with a magnifying glass at its left. The text is
 * controlled by the parent: each edit goes out through onChange at once, with no delay or trimming
 * here.
 */
import { MagnifyingGlassIcon } from 'phosphor-react-native/src/icons/MagnifyingGlass';
import { StyleSheet, View } from 'react-native';
import { Input } from '@/ui/inputs/Input';
import { layout } from '@/ui/layout';
import { fonts } from '@/ui/theme/fonts';
import { useTheme } from '@/ui/theme/useTheme';
import { CONTROL_RADIUS, useControlFill } from '../controls/TableButton';

export function SearchBox({ value, onChange }: { value: string; onChange(text: string): void }) {
  const { colors, mode } = useTheme();
  return (
    <View>
      <Input
        aria-label="Search by transaction, order or customer phone number"
        placeholder="Transaction, order or phone..."
        autoCapitalize="none"
        autoCorrect={false}
        keyboardAppearance={mode}
        value={value}
        onChangeText={onChange}
        containerStyle={[styles.box, { backgroundColor: useControlFill() }]}
        style={styles.field}
      />
      <View style={[layout.decoration, styles.icon]}>
        <MagnifyingGlassIcon size={16} color={colors.secondaryText} />
      </View>
    </View>
  );
}

/**
 * The icon lies over the field, so the text has to start clear of it: 11 of padding and 16 of icon
 * end at 27, and the text begins at 34. Change these together.
 */
const styles = StyleSheet.create({
  box: { width: 248, height: 35, borderRadius: CONTROL_RADIUS },
  field: { paddingLeft: 34, paddingRight: 8, fontFamily: fonts.medium },
  icon: { justifyContent: 'center', paddingLeft: 11 },
});
