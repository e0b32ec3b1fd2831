/*
 * Draws the options of a modifier group as rows with a tappable body and a control at the end.
 * SelectionRows derives a state for each option from the editor state and works out where runs of
 * chosen rows begin and end. SelectionRow then picks a stepper for quantities and a radio button
 * or checkbox otherwise. Presses go to the shared actions, and the resulting editor state flows
 * down again as new row states. With opensPage set, the rows only report the selection and a tap
 * on the body leads to the group's page.
 */
import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { memo } from 'react';
import { View } from 'react-native';
import {
  type ConfigurableModifierGroup,
  isInStock,
  type ModifierOption,
} from '@/menu/model/configurableItem';
import { Pressable } from '@/ui/buttons/Pressable';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { modifierRowState } from '../../../model/editor/modifierRow';
import { editorColors } from '../../editorColors';
import type { Editor } from '../useEditorState';
import { ChoiceControl, choiceRole, type ModifierRowProps, OptionText } from './rowParts';
import { useRowStyles } from './rowStyles';

/**
 * The two buttons are not mirror images: plus opens the nested item when the option is
 * configurable, while minus lowers the count directly.
 */
function Stepper({ group, option, quantity, configurable, limitReached, actions }: ModifierRowProps) {
  const { colors } = useTheme();
  const { button } = useRowStyles();
  // Disabling minus at zero keeps the quantity it sends, quantity - 1, from becoming -1.
  const cannotRemove = !isInStock(option) || quantity === 0;
  const ink = (disabled: boolean) => (disabled ? colors.mutedIndicator : colors.iconColor);
  // updateModifier takes the new quantity itself, not a difference: at 2, plus sends 3 and minus
  // sends 1.
  const add = () =>
    configurable
      ? actions.openNestedItem(group, option)
      : actions.updateModifier(group, option, quantity + 1);
  return (
    <>
      <Touchable
        aria-label={`Remove ${option.title}`}
        disabled={cannotRemove}
        onPress={() => actions.updateModifier(group, option, quantity - 1)}
        style={button}
      >
        <MinusIcon size={20} color={ink(cannotRemove)} />
      </Touchable>
      <View style={layout.centered}>
        <Text size={16} weight="medium">
          {quantity}
        </Text>
      </View>
      <Touchable aria-label={`Add ${option.title}`} disabled={limitReached} onPress={add} style={button}>
        <PlusIcon size={20} color={ink(limitReached)} />
      </Touchable>
    </>
  );
}

type SelectionRowProps = ModifierRowProps & { opensPage: boolean; startsBlock: boolean; endsBlock: boolean };

/**
 * The row state arrives spread into separate props, so memo compares its fields one by one and not
 * the object that wrapped them.
 */
const SelectionRow = memo(function SelectionRow({
  opensPage,
  startsBlock,
  endsBlock,
  ...row
}: SelectionRowProps) {
  const { group, option, kind, checked, configurable, actions } = row;
  const rowStyles = useRowStyles();
  const styles = useStyles();
  const soldOut = !isInStock(option);

  // The order of the checks matters. Opening the page comes first, so a reached limit cannot block
  // it. The limit then stops only unchecked rows, because a checked one must stay changeable when
  // the group is full. A configurable option goes to its nested item, and any other takes the
  // quantity that its row state worked out for a tap.
  function tap() {
    if (opensPage) return actions.showGroupPage(group.id);
    if (!checked && row.limitReached) return;
    if (configurable) actions.openNestedItem(group, option);
    else actions.updateModifier(group, option, row.quantityOnTap);
  }
  // A ticked choice that is not a radio is cleared by its control, which writes quantity 0 and
  // bypasses tap. For a configurable option this matters, since tap would open the nested item and
  // leave the choice ticked.
  const unticks = !opensPage && checked && kind !== 'single';

  return (
    <View
      style={[
        styles.row,
        checked && styles.checked,
        startsBlock && styles.blockStart,
        endsBlock && styles.blockEnd,
        soldOut && rowStyles.soldOut,
      ]}
    >
      {/* In a column the row is the only way to the page, so it stays open even for a sold-out choice. */}
      <Pressable {...choiceRole(row)} disabled={soldOut && !opensPage} onPress={tap} style={rowStyles.body}>
        <OptionText title={option.title} subtitle={row.subtitle} titleLines={1} />
      </Pressable>
      {checked && configurable && row.hasNestedItem && (
        <Touchable
          aria-label={`Edit ${option.title}`}
          onPress={() => actions.openNestedItem(group, option)}
          style={[layout.centered, styles.edit]}
        >
          <Text size={14} weight="medium">
            Edit
          </Text>
        </Touchable>
      )}
      {kind === 'quantity' && !opensPage ? (
        <Stepper {...row} />
      ) : (
        <ChoiceControl
          row={row}
          disabled={soldOut || kind === 'included'}
          onPress={unticks ? () => actions.updateModifier(group, option, 0) : tap}
        />
      )}
    </View>
  );
});

interface SelectionRowsProps {
  editor: Editor;
  group: ConfigurableModifierGroup;
  options: ModifierOption[];
  /** The rows only show what is chosen, and a tap opens the group's page. */
  opensPage?: boolean;
}

/** The rows of a collapsed group. Neighbouring chosen rows join into one rounded block. */
export function SelectionRows({
  editor: { state, actions, currency },
  group,
  options,
  opensPage = false,
}: SelectionRowsProps) {
  // Block edges come from comparing neighbours. With checked values true, true, false, true,
  // blocks start at rows 0 and 3 and end at rows 1 and 3. Past either end of the list the
  // neighbour is undefined and counts as unchecked, so the first and last rows close their blocks
  // properly.
  const rows = options.map((option) => modifierRowState(state, group, option, currency));
  return rows.map((row, index) => (
    <SelectionRow
      key={row.option.assignmentId}
      {...row}
      actions={actions}
      opensPage={opensPage}
      startsBlock={row.checked && !rows[index - 1]?.checked}
      endsBlock={row.checked && !rows[index + 1]?.checked}
    />
  ));
}

/**
 * A chosen row with no chosen neighbour gets both blockStart and blockEnd, and so has all four
 * corners rounded.
 */
const useStyles = themedStyles(({ colors, mode }) => ({
  row: { flexDirection: 'row', height: 70 },
  checked: { backgroundColor: editorColors[mode].pageSelection },
  blockStart: { borderTopLeftRadius: 15, borderTopRightRadius: 15 },
  blockEnd: { borderBottomLeftRadius: 15, borderBottomRightRadius: 15 },
  edit: {
    width: 80,
    height: 36,
    alignSelf: 'center',
    borderRadius: 18,
    backgroundColor: colors.subtleSurface,
  },
}));
