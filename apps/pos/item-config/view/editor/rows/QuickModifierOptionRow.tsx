/*
 * Draws one modifier option as a row whose body toggles the option, with a remove button beside it
 * while the option is selected. The row holds no selection state of its own. Both presses go to
 * the editor's actions, and the changed editor state comes back as new props. The memo wrapper
 * lets a row skip redrawing while its props stay the same, so callers should pass stable
 * references.
 */
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { memo } from 'react';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { ModifierOption, TweakKeyword } from '@/menu/model/configurableItem';
import { Pressable } from '@/ui/buttons/Pressable';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import { NO_KEYWORD } from '../../../model/editor/tweakRules';
import type { EditorActions } from '../useEditorState';
import { KeywordBadgeSlot } from './KeywordBadgeSlot';
import { useRowStyles } from './rowStyles';

interface QuickModifierOptionRowProps {
  option: ModifierOption;
  /** The keyword that was last applied to the option. */
  appliedTweak: TweakKeyword | undefined;
  /**
   * Marks an option that is chosen without a keyword.
   */
  plainSelected: boolean;
  /**
   * In minor units. The price appears only while the option is unselected and costs more than
   * zero, so a free option shows no "+0" label.
   */
  optionPrice: number;
  currency: string;
  height: number;
  actions: EditorActions;
}

export const QuickModifierOptionRow = memo(function QuickModifierOptionRow(
  props: QuickModifierOptionRowProps,
) {
  const { option, appliedTweak, plainSelected, optionPrice, currency, height, actions } = props;
  const { colors } = useTheme();
  const styles = useRowStyles();
  // Either kind of selection highlights the row and brings up the remove button. That button
  // passes the applied keyword's id, or NO_KEYWORD for a plain selection, so the removal names the
  // kind of entry it is meant for.
  const selected = appliedTweak !== undefined || plainSelected;
  return (
    <View style={[styles.row, { minHeight: height }]}>
      {selected && <View style={styles.selection} />}
      <Pressable
        role="button"
        onPress={() => actions.toggleOption(option.modifierId, option.title)}
        style={[styles.body, selected && styles.beforeButton]}
      >
        <KeywordBadgeSlot keyword={appliedTweak} />
        <Text size={16} weight="medium" numberOfLines={2} style={layout.fill}>
          {option.title}
        </Text>
        {!selected && optionPrice > 0 && (
          <SmallText style={styles.price}>+{formatMinorCurrency(optionPrice, currency)}</SmallText>
        )}
      </Pressable>
      {selected && (
        <Touchable
          aria-label={`Remove ${appliedTweak?.label ?? 'quick modifier'} from ${option.title}`}
          onPress={() => actions.removeOptionSelection(appliedTweak?.id ?? NO_KEYWORD, option.modifierId)}
          style={styles.button}
        >
          <XCircleIcon size={22} weight="fill" color={withAlpha(colors.iconColor, 0.5)} />
        </Touchable>
      )}
    </View>
  );
});
