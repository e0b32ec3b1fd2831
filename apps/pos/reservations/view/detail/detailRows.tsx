import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { View } from 'react-native';
import { backendNow } from '@/lib/backendTime';
import { Touchable } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { type Booking, isAssignable, isClosed, isVip } from '../../model/booking';
import { bookingAge } from '../../model/bookingLabels';
import { reservationStatusLabel } from '../../model/statusLabels';
import { type DetailActions, tableActionLabel } from '../../model/workspace/bookingMenu';
import { NEUTRAL_TILE, TRANSLUCENT_GROUND, VIP_COLOR } from '../shared/bookingLook';
import { GlassTile, TableBadge } from '../shared/TableBadge';

export interface DetailProps {
  row: Booking;
  busy: boolean;
  actions: DetailActions;
}

export function GuestRow({ row, busy, actions }: DetailProps) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  return (
    <Touchable
      aria-label="Guest profile"
      disabled={busy}
      onPress={actions.onGuest}
      style={[layout.row, styles.guest]}
    >
      <GlassTile color={NEUTRAL_TILE[mode]}>
        <UsersIcon size={22} color={mode === 'light' ? colors.primaryText : '#FFFFFF'} />
      </GlassTile>
      <View style={styles.lines}>
        <Label size={16} numberOfLines={1}>
          {row.guest_name}
        </Label>
        <SmallText>{bookingAge(row.created_at, backendNow())}</SmallText>
      </View>
      {isVip(row) && (
        <View style={styles.chip}>
          <Label size={14} color={VIP_COLOR[mode]}>
            VIP
          </Label>
        </View>
      )}
      <CaretRightIcon size={16} color={colors.secondaryText} />
    </Touchable>
  );
}

function tableHint(row: Booking): string {
  if (isAssignable(row)) return row.table_id ? 'Tap to change table' : 'Tap to select an available table';
  return isClosed(row) ? reservationStatusLabel(row) : 'Confirm reservation to assign a table';
}

export function TableRow({ row, busy, actions }: DetailProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const place = [row.table_name, row.room_name].filter(Boolean).join(' · ');
  return (
    <Touchable
      aria-label={tableActionLabel(row)}
      disabled={busy || !isAssignable(row)}
      onPress={actions.onAssign}
      style={[layout.row, styles.table]}
    >
      <TableBadge row={row} />
      <View style={styles.lines}>
        <View style={[layout.row, styles.title]}>
          <Label
            numberOfLines={1}
            color={row.table_id ? 'primaryText' : 'negativeColor'}
            style={layout.shrink}
          >
            {row.table_id ? place : 'Not assigned to table'}
          </Label>
          {!row.table_id && <WarningCircleIcon size={18} color={colors.negativeColor} />}
        </View>
        <Text size={14} numberOfLines={1} color={row.table_id ? 'secondaryText' : 'negativeColor'}>
          {tableHint(row)}
        </Text>
      </View>
    </Touchable>
  );
}

const useStyles = themedStyles(({ mode }) => ({
  guest: { gap: 12, paddingVertical: 16, paddingHorizontal: 10 },
  table: {
    height: 60,
    gap: 12,
    marginBottom: 8,
    paddingHorizontal: 10,
    borderRadius: 14,
    backgroundColor: TRANSLUCENT_GROUND[mode],
  },
  lines: { flex: 1, gap: 2 },
  title: { gap: 6 },
  chip: {
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: 8,
    backgroundColor: TRANSLUCENT_GROUND[mode],
  },
}));
