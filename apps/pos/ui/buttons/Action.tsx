import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { Touchable } from './Touchable';

interface ActionProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  selected?: boolean;
}

/** The plain text button of an empty state. */
export function Action({ label, onPress, disabled = false, selected = false }: ActionProps) {
  const styles = useStyles();
  return (
    <Touchable
      aria-label={label}
      aria-selected={selected}
      disabled={disabled}
      onPress={onPress}
      style={[styles.action, selected && styles.selected, disabled && styles.disabled]}
    >
      <Text size={14} weight="medium" color={selected ? 'onPrimaryButton' : 'primaryText'}>
        {label}
      </Text>
    </Touchable>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  action: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 12,
    backgroundColor: colors.subtleSurface,
  },
  selected: { backgroundColor: colors.primaryUI },
  disabled: { opacity: 0.4 },
}));
