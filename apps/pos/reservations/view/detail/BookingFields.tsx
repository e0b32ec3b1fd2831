import { CakeIcon } from 'phosphor-react-native/src/icons/Cake';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { isClosed } from '../../model/booking';
import { occasionLabel, shortDayLabel, stayLabel } from '../../model/bookingLabels';
import { BookingStatus } from '../shared/BookingStatus';
import type { DetailProps } from './detailRows';

function Field({ label, children }: { label: string; children: ReactNode }) {
  const styles = useStyles();
  return (
    <View style={[layout.row, styles.field]}>
      <Text color="secondaryText" style={styles.label}>
        {label}
      </Text>
      <View style={[layout.row, styles.value]}>{children}</View>
    </View>
  );
}

interface TextFieldProps {
  label: string;
  text: string;
  icon?: ReactNode;
  color?: string;
}

function TextField({ label, text, icon, color }: TextFieldProps) {
  const styles = useStyles();
  return (
    <Field label={label}>
      {!!text && icon}
      <Text selectable color={text ? color : 'secondaryText'} style={styles.text}>
        {text || 'N/A'}
      </Text>
    </Field>
  );
}

export function BookingFields({ row, busy, actions }: DetailProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const isSettled = busy || isClosed(row);
  return (
    <>
      <Field label="Status">
        <BookingStatus row={row} size={15} />
        <Touchable
          aria-label="Change status"
          disabled={isSettled}
          hitSlop={12}
          onPress={actions.onChangeStatus}
          style={styles.change}
        >
          <Label size={14} color="textLink" style={isSettled && styles.dimmed}>
            Change status
          </Label>
        </Touchable>
      </Field>
      <TextField label="Time" text={`${shortDayLabel(row.date)} ${stayLabel(row)}`} />
      <TextField
        label="Covers"
        text={`${row.party_size} guests`}
        icon={<UsersIcon size={18} color={colors.secondaryText} />}
      />
      {/* A small tablet shows no more than six rows, and nothing else tells staff of an allergy. */}
      <TextField label="Allergies" text={row.allergies} />
      <TextField label="Note" text={row.notes} />
      <TextField
        label="Occasion"
        text={occasionLabel(row)}
        color={colors.positiveColor}
        icon={<CakeIcon size={18} color={colors.positiveColor} />}
      />
      <TextField label="Phone" text={row.guest_phone} />
      <TextField label="Email" text={row.guest_email} />
      {!!row.short_seating && <TextField label="Short seating" text={`${row.short_seating} minutes`} />}
    </>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  field: {
    minHeight: 46,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: colors.actionDivider,
  },
  label: { width: 108 },
  value: { flex: 1, gap: 6 },
  // Lets a long e-mail address break instead of running off the drawer.
  text: { flexShrink: 1, minWidth: 0 },
  change: { marginLeft: 'auto' },
  dimmed: { opacity: 0.4 },
}));
