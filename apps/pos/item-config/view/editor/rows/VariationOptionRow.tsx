/*
 * Draws one variation of a group as a radio row with its title and price. The parent decides which
 * row is selected; a press only reports the group and option ids through selectVariation, and the
 * new selection returns as a prop.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { VariationOption } from '@/menu/model/configurableItem';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import type { EditorActions } from '../useEditorState';
import { useRowStyles } from './rowStyles';

interface VariationOptionRowProps {
  groupId: string;
  option: VariationOption;
  selected: boolean;
  currency: string;
  /**
   * Applied as a minimum, so a title that wraps to its second line can make the row taller.
   */
  height: number;
  actions: EditorActions;
}

/**
 * Pressing the selected row sends the same selection again, as nothing here turns a press into a
 * deselection. The price shows in both states, even when it is zero.
 */
export const VariationOptionRow = memo(function VariationOptionRow(props: VariationOptionRowProps) {
  const { groupId, option, selected, currency, height, actions } = props;
  const styles = useRowStyles();
  return (
    <View style={[styles.row, { minHeight: height }]}>
      {selected && <View style={styles.selection} />}
      <Pressable
        role="radio"
        aria-checked={selected}
        onPress={() => actions.selectVariation(groupId, option.id)}
        style={styles.body}
      >
        <Text size={16} weight="medium" numberOfLines={2} style={layout.fill}>
          {option.title}
        </Text>
        <SmallText style={styles.price}>{formatMinorCurrency(option.priceMinor, currency)}</SmallText>
      </Pressable>
    </View>
  );
});
