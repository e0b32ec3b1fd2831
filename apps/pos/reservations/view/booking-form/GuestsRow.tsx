/*
 * Draws the party size between a minus and a plus button. It keeps no count of its own: a press
 * reports the current size plus or minus one, and the number changes only when the caller passes a
 * new one.
 */
import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { ROW_ICON_SIZE, useFormStyles } from '@/ui/modals/formLook';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { ReservationExperience } from '../../model/experience';

interface GuestsRowProps {
  partySize: number;
  experience?: ReservationExperience;
  onChange(partySize: number): void;
}

export function GuestsRow({ partySize, experience, onChange }: GuestsRowProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  // Both buttons are built here and differ by step, -1 or 1. The disabled flag goes to the
  // Touchable as well as to the dimming, so a button at its limit cannot report a size beyond it.
  const stepButton = (label: string, StepIcon: typeof PlusIcon, step: number, disabled: boolean) => (
    <View style={disabled && styles.dimmed}>
      <Touchable
        aria-label={label}
        disabled={disabled}
        hitSlop={6}
        onPress={() => onChange(partySize + step)}
        style={[layout.centered, styles.step]}
      >
        <StepIcon size={18} weight="bold" color={colors.primaryText} />
      </Touchable>
    </View>
  );

  // Without an experience the limits are 1 and 100. A size of 12 where the maximum is 8 disables
  // only the plus, so the party can still be brought down into range.
  return (
    <View style={useFormStyles().row}>
      <UsersIcon size={ROW_ICON_SIZE} color={colors.secondaryText} />
      <Text size={17} weight="medium" style={layout.fill}>
        Guests
      </Text>
      {stepButton('Fewer guests', MinusIcon, -1, partySize <= (experience?.min_party_size ?? 1))}
      <Text aria-live="polite" size={20} weight="medium" align="center" style={styles.count}>
        {partySize}
      </Text>
      {stepButton('More guests', PlusIcon, 1, partySize >= (experience?.max_party_size ?? 100))}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  step: { width: 40, height: 40, borderRadius: 20, backgroundColor: colors.subtleSurface },
  count: { minWidth: 30 },
  dimmed: { opacity: 0.35 },
}));
