import { MagnifyingGlassIcon } from 'phosphor-react-native/src/icons/MagnifyingGlass';
import { SlidersHorizontalIcon } from 'phosphor-react-native/src/icons/SlidersHorizontal';
import { useState } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Checkbox } from '@/ui/inputs/Checkbox';
import { TextField } from '@/ui/inputs/TextField';
import { layout } from '@/ui/layout';
import { fonts } from '@/ui/theme/fonts';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { CellText } from './cells';

interface TableToolbarProps {
  query: string;
  placeholder: string;
  columns: readonly { id: string; title: string }[];
  hidden: readonly string[];
  onQuery(query: string): void;
  onToggleColumn(columnId: string): void;
}

export function TableToolbar({
  query,
  placeholder,
  columns,
  hidden,
  onQuery,
  onToggleColumn,
}: TableToolbarProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const [isPicking, setPicking] = useState(false);
  return (
    <>
      <View style={styles.toolbar}>
        <View style={[styles.box, styles.control, layout.fill]}>
          <MagnifyingGlassIcon size={16} color={colors.secondaryText} />
          <TextField
            aria-label={placeholder}
            placeholder={placeholder}
            placeholderTextColor={colors.inputPlaceholder}
            autoCapitalize="none"
            autoCorrect={false}
            value={query}
            onChangeText={onQuery}
            style={styles.filter}
          />
        </View>
        <Touchable
          aria-expanded={isPicking}
          hitSlop={6}
          onPress={() => setPicking(!isPicking)}
          style={[styles.box, styles.control]}
        >
          <SlidersHorizontalIcon size={16} color={colors.iconColor} />
          <CellText weight="medium">View</CellText>
        </Touchable>
      </View>
      {isPicking && (
        <View style={[styles.box, styles.picker]}>
          {columns.map(({ id, title }) => (
            <Touchable
              key={id}
              role="checkbox"
              aria-checked={!hidden.includes(id)}
              onPress={() => onToggleColumn(id)}
              style={styles.choice}
            >
              <Checkbox size={18} selected={!hidden.includes(id)} />
              <CellText>{title}</CellText>
            </Touchable>
          ))}
        </View>
      )}
    </>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  toolbar: { ...layout.row, gap: 8 },
  box: {
    paddingHorizontal: 10,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: colors.inputBorder,
    backgroundColor: colors.inputBackground,
  },
  control: { ...layout.row, height: 32, gap: 7 },
  filter: {
    flex: 1,
    height: '100%',
    padding: 0,
    fontFamily: fonts.regular,
    fontSize: 14,
    color: colors.primaryText,
  },
  picker: { flexDirection: 'row', flexWrap: 'wrap', paddingVertical: 4 },
  choice: { ...layout.row, width: '50%', height: 40, gap: 10 },
}));
