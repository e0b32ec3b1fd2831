/*
 * Shows a list of checkboxes in a modal panel and hands the ticked ids to the caller when Apply is
 * pressed. Presses change only the menu's own copy of the ticks, so closing it without Apply
 * leaves the caller's selection as it was. Neighbouring ticked rows are drawn as one joined block.
 */
import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { useState } from 'react';
import { View } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { toggled } from '../../model/list/tabState';

interface SelectionMenuProps<Id> {
  title: string;
  options: readonly { id: Id; title: string }[];
  /** Read once: the ticks count only when they are applied. */
  applied: readonly Id[];
  onApply(ticked: readonly Id[]): void;
}

/**
 * Ids are strings because each one is also the React key of its row, so they must differ within
 * options.
 */
export function SelectionMenu<Id extends string>({
  title,
  options,
  applied,
  onApply,
}: SelectionMenuProps<Id>) {
  const { colors } = useTheme();
  const styles = useStyles();
  // A change to applied while the menu is mounted is not picked up; only a fresh mount starts from
  // it again.
  const [ticked, setTicked] = useState(applied);
  // Kept in the order of options, so that a row can look at its neighbours by index. Before the
  // first and after the last row the lookup gives undefined, which counts as unticked and leaves
  // the outer corners round.
  const ticks = options.map(({ id }) => ticked.includes(id));
  return (
    <PosModalPanel style={styles.menu}>
      <Text role="heading" size={17} weight="medium" style={styles.title}>
        {title}
      </Text>
      <DragScrollView style={styles.options}>
        {options.map((option, index) => (
          <Touchable
            key={option.id}
            role="checkbox"
            aria-checked={ticks[index]}
            onPress={() => setTicked(toggled(ticked, option.id))}
            style={[
              styles.option,
              ticks[index] && styles.ticked,
              ticks[index - 1] && styles.joinedAbove,
              ticks[index + 1] && styles.joinedBelow,
            ]}
          >
            <Text numberOfLines={1} style={layout.fill}>
              {option.title}
            </Text>
            {ticks[index] && <CheckIcon size={18} weight="bold" color={colors.textLink} />}
          </Touchable>
        ))}
      </DragScrollView>
      <View>
        <PrimaryButton label="Apply" centered showArrow={false} onPress={() => onApply(ticked)} />
      </View>
    </PosModalPanel>
  );
}

/**
 * A joined row loses the border on the shared side and gains 1 point of padding there, so its text
 * does not shift when a neighbour is ticked.
 */
const useStyles = themedStyles(({ colors }) => ({
  menu: { width: 320, maxHeight: '90%', padding: 16, gap: 14 },
  title: { paddingHorizontal: 4, paddingTop: 4 },
  options: { flexGrow: 0 },
  option: {
    ...layout.row,
    height: 44,
    paddingHorizontal: 12,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: 'transparent',
  },
  ticked: { backgroundColor: colors.navigationSelectedBackground, borderColor: colors.inputBorder },
  joinedAbove: { borderTopLeftRadius: 0, borderTopRightRadius: 0, borderTopWidth: 0, paddingTop: 1 },
  joinedBelow: {
    borderBottomLeftRadius: 0,
    borderBottomRightRadius: 0,
    borderBottomWidth: 0,
    paddingBottom: 1,
  },
}));
