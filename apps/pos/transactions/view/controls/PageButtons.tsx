/*
 * Draws four buttons that jump to the first, previous, next and last page. Pages count from zero
 * and the caller owns the current one: a press only reports its target through onPage, and the
 * buttons change once the new page comes back in as a prop.
 */
import { CaretDoubleLeftIcon } from 'phosphor-react-native/src/icons/CaretDoubleLeft';
import { CaretDoubleRightIcon } from 'phosphor-react-native/src/icons/CaretDoubleRight';
import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

interface PageButtonsProps {
  page: number;
  lastPage: number;
  busy?: boolean;
  disabledOpacity?: number;
  onPage(page: number): void;
}

export function PageButtons({
  page,
  lastPage,
  busy = false,
  disabledOpacity = 0.5,
  onPage,
}: PageButtonsProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  // Targets are held between 0 and lastPage, so a button with nowhere to go points at the current
  // page. On page 0 with lastPage 4 the targets are 0, 0, 1 and 4.
  const buttons = [
    { label: 'First page', Icon: CaretDoubleLeftIcon, target: 0 },
    { label: 'Previous page', Icon: CaretLeftIcon, target: Math.max(page - 1, 0) },
    { label: 'Next page', Icon: CaretRightIcon, target: Math.min(page + 1, lastPage) },
    { label: 'Last page', Icon: CaretDoubleRightIcon, target: lastPage },
  ];

  return buttons.map(({ label, Icon, target }) => {
    // In that example the first two buttons are disabled, because their target is the page already
    // shown; busy disables all four.
    const disabled = busy || target === page;
    return (
      <Pressable
        key={label}
        role="button"
        aria-label={label}
        disabled={disabled}
        hitSlop={8}
        onPress={() => onPage(target)}
        style={({ pressed }) => [
          styles.button,
          pressed && styles.pressed,
          disabled && { opacity: disabledOpacity },
        ]}
      >
        <Icon size={18} color={colors.iconColor} />
      </Pressable>
    );
  });
}

const useStyles = themedStyles(({ colors }) => ({
  button: { ...layout.centered, width: 32, height: 36, borderRadius: 6 },
  pressed: { backgroundColor: colors.navigationSelectedBackground },
}));
