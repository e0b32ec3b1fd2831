/*
 * Provides the buttons of the printing screens, in two kinds. `PageButton` and `PanelButton` run
 * their action through the surrounding group, so they throw outside an `OperationsContext`.
 * `IconButton` and `CloseButton` call `onPress` directly and know nothing of the group, so a
 * caller who wants them off during an operation has to pass `disabled`.
 */
import type { Icon } from 'phosphor-react-native';
import { XIcon } from 'phosphor-react-native/src/icons/X';
import { StyleSheet } from 'react-native';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useOperations } from './operations';
import { DISABLED, printingChoiceStyle, usePrintingTheme } from './printingTheme';

interface OperationButtonProps {
  label: string;
  /** Runs as an operation of the surrounding group. */
  action(): unknown;
  disabled?: boolean;
}

/** The small button of the printing page. Given an icon, it shows that in place of its label. */
export function PageButton({
  label,
  action,
  disabled = false,
  icon: Drawn,
}: OperationButtonProps & { icon?: Icon }) {
  const { busy, run } = useOperations();
  const { colors } = useTheme();
  const frame = printingChoiceStyle(usePrintingTheme());
  // Another control's operation turns this button off and fades it just as its own does.
  const isOff = busy || disabled;
  return (
    <Touchable
      aria-label={label}
      disabled={isOff}
      onPress={() => run(action)}
      style={[layout.centered, styles.small, frame, isOff && DISABLED]}
    >
      {Drawn ? (
        <Drawn size={18} color={colors.primaryText} />
      ) : (
        <Text size={14} weight="medium">
          {label}
        </Text>
      )}
    </Touchable>
  );
}

/** The wide button of a printer's panel. */
export function PanelButton({ label, action }: OperationButtonProps) {
  const { busy, run } = useOperations();
  // `busy` belongs to the group, so it is set here whichever control started the operation.
  return <SettingsActionButton label={label} busy={busy} onPress={() => run(action)} />;
}

interface IconButtonProps extends Omit<TouchableProps, 'onPress'> {
  label: string;
  icon: Icon;
  size?: number;
  onPress(): void;
}

/**
 * The remaining props are spread first, so they cannot replace the label or the handler. The
 * fading comes after `style` and wins over an opacity given there.
 */
export function IconButton({ label, icon: Drawn, size = 18, onPress, style, ...touchable }: IconButtonProps) {
  const { colors } = useTheme();
  return (
    <Touchable
      {...touchable}
      aria-label={label}
      onPress={onPress}
      style={[layout.centered, style, touchable.disabled && styles.faint]}
    >
      <Drawn size={size} color={colors.primaryText} />
    </Touchable>
  );
}

export function CloseButton(props: Pick<IconButtonProps, 'label' | 'onPress' | 'disabled'>) {
  // With 10 more on each side, an icon of 20 takes touches over a width of 40.
  return <IconButton {...props} icon={XIcon} size={20} hitSlop={10} />;
}

const styles = StyleSheet.create({
  small: { height: 40, paddingHorizontal: 14 },
  faint: { opacity: 0.35 },
});
