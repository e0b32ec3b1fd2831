import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { isInStock } from '@/menu/model/configurableItem';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { editorColors } from '../../editorColors';
import { SelectedMark } from '../SelectedMark';
import { QuantityHalves } from './QuantityHalves';
import { ChoiceControl, choiceRole, type ModifierRowProps, OptionText } from './rowParts';
import { useRowStyles } from './rowStyles';

function RowEnd({ kind, configurable, checked, hasNestedItem }: ModifierRowProps) {
  const { colors, mode } = useTheme();
  if (configurable) {
    return (
      <View style={[layout.row, own.end]}>
        {checked && hasNestedItem ? <SelectedMark /> : <SmallText size={13}>Customize</SmallText>}
        <CaretRightIcon size={14} color={colors.secondaryText} />
      </View>
    );
  }
  return (
    kind === 'included' && (
      <Text size={13} weight="medium" color={editorColors[mode].satisfied}>
        Included
      </Text>
    )
  );
}

function Choice(row: ModifierRowProps) {
  const { group, option, kind, checked, configurable, actions } = row;
  const styles = useRowStyles();
  const hasControl = kind !== 'included';
  const tappable = isInStock(option) && (configurable || hasControl);
  const tap = () =>
    configurable
      ? actions.openNestedItem(group, option)
      : actions.updateModifier(group, option, row.quantityOnTap);

  return (
    <>
      {checked && <View style={styles.selection} />}
      {hasControl && (
        <ChoiceControl
          row={row}
          disabled={!isInStock(option)}
          onPress={() => actions.updateModifier(group, option, checked ? 0 : 1)}
        />
      )}
      <Pressable
        {...((configurable || hasControl) && choiceRole(row))}
        disabled={!tappable}
        onPress={tap}
        style={[styles.body, hasControl && own.afterControl]}
      >
        <OptionText title={option.title} subtitle={row.subtitle} />
        <RowEnd {...row} />
      </Pressable>
    </>
  );
}

export const ModifierOptionRow = memo(function ModifierOptionRow({
  height,
  ...row
}: ModifierRowProps & { height: number }) {
  const styles = useRowStyles();
  return (
    <View style={[styles.row, { minHeight: height }, !isInStock(row.option) && styles.soldOut]}>
      {row.kind === 'quantity' && !row.configurable ? <QuantityHalves {...row} /> : <Choice {...row} />}
    </View>
  );
});

const own = StyleSheet.create({
  afterControl: { paddingLeft: 0 },
  // The room that a long title needs comes out of the row's padding.
  end: { paddingLeft: 6, marginRight: -10 },
});
