/*
 * Draws one booking inside an open slot: table badge, guest name, a line of particulars and the
 * time. The whole row is a single button that hands the booking's id to onOpen, and its label says
 * in words what the colours and icons show. Its height and divider depend on its place among the
 * slot's bookings, which the slot passes in.
 */
import { CakeIcon } from 'phosphor-react-native/src/icons/Cake';
import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { memo } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { type Booking, isVip } from '../../model/booking';
import { occasionLabel } from '../../model/bookingLabels';
import { withoutSeconds } from '../../model/reservationTime';
import { BOOKING_ROW_HEIGHT } from '../../model/timeline/timelineMetrics';
import { BookingStatus } from '../shared/BookingStatus';
import { VIP_COLOR } from '../shared/bookingLook';
import { TableBadge } from '../shared/TableBadge';
import { SlotShine } from './timelineLook';

interface ReservationRowProps {
  row: Booking;
  /**
   * Left undefined by the slot when the booking belongs to another experience than the one on
   * show.
   */
  experienceName?: string;
  /**
   * A row that is not the first is one point taller, so three bookings take three times
   * BOOKING_ROW_HEIGHT plus 2. The slot's height is worked out apart from this, by itemLength, and
   * the two have to agree.
   */
  first: boolean;
  /**
   * The last row has no divider and rounds its lower corners to close off the slot.
   */
  last: boolean;
  onOpen(bookingId: string): void;
}

const DOT = (
  <Label muted size={14}>
    ·
  </Label>
);

function Particulars({ row, experienceName }: Pick<ReservationRowProps, 'row' | 'experienceName'>) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  // Only whether there is a label counts here: an occasion shows as a cake, without its text.
  const hasOccasion = !!occasionLabel(row);
  // Beside any of these there would be room for no more than a stub of the experience's name.
  const isCrowded = row.running_late || hasOccasion || isVip(row);
  return (
    <View style={[layout.row, styles.spaced, styles.clipped]}>
      {!!experienceName && !isCrowded && (
        <>
          <Label muted size={14} numberOfLines={1} style={layout.shrink}>
            {experienceName}
          </Label>
          {DOT}
        </>
      )}
      <View style={[layout.row, styles.spaced]}>
        <UsersIcon size={18} color={colors.secondaryText} />
        <Label muted size={14}>
          {row.party_size}
        </Label>
        {DOT}
        <BookingStatus row={row} size={14} />
        {hasOccasion && (
          <>
            {DOT}
            <CakeIcon size={18} color={colors.positiveColor} />
          </>
        )}
        {isVip(row) && (
          <>
            {DOT}
            <Label size={14} color={VIP_COLOR[mode]}>
              VIP
            </Label>
          </>
        )}
      </View>
    </View>
  );
}

export const ReservationRow = memo(function ReservationRow(props: ReservationRowProps) {
  const { row, experienceName, first, last, onOpen } = props;
  const { colors } = useTheme();
  const styles = useStyles();
  const time = withoutSeconds(row.time);
  // A blocked booking is read out as "not saved" whatever its status, as in "Ada, 18:00, 2 guests,
  // Unassigned, not saved".
  const status = row.sync_state === 'blocked' ? 'not saved' : row.status;
  // The name turns red for a pending booking as well as for one without a table, while the warning
  // icon beside it stands for the missing table alone. A blocked sync does not change the colour.
  const nameColor = row.status === 'pending' || !row.table_id ? 'negativeColor' : 'primaryText';
  return (
    <Touchable
      aria-label={`${row.guest_name}, ${time}, ${row.party_size} guests, ${row.table_name || 'Unassigned'}, ${status}`}
      onPress={() => onOpen(row.id)}
      style={[layout.row, styles.row, { height: BOOKING_ROW_HEIGHT + (first ? 0 : 1) }]}
    >
      <SlotShine last={last} />
      <TableBadge row={row} />
      <View style={styles.lines}>
        <View style={[layout.row, styles.name]}>
          <Label size={16} color={nameColor} numberOfLines={1} style={layout.shrink}>
            {row.guest_name}
          </Label>
          {!row.table_id && <WarningCircleIcon size={18} color={colors.negativeColor} />}
        </View>
        <Particulars row={row} experienceName={experienceName} />
      </View>
      <View style={[layout.row, styles.time]}>
        <Label muted>{time}</Label>
        <CaretRightIcon size={16} color={colors.secondaryText} />
      </View>
      {!last && <View style={styles.divider} />}
    </Touchable>
  );
});

/**
 * The divider hangs half a point below its row, so it straddles the edge between two bookings, and
 * it lets touches through to the rows.
 */
const useStyles = themedStyles(({ colors }) => ({
  row: { gap: 12, paddingLeft: 12 },
  lines: { flex: 1, gap: 3 },
  name: { gap: 6 },
  spaced: { gap: 5 },
  clipped: { overflow: 'hidden' },
  time: { gap: 4 },
  divider: {
    position: 'absolute',
    left: 12,
    right: 12,
    bottom: -0.5,
    height: 1,
    backgroundColor: colors.actionDivider,
    pointerEvents: 'none',
  },
}));
