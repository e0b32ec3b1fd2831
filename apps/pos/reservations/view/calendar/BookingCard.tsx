/*
 * Draws one booking as a card on the week calendar, with the guest and party size on top, the
 * service and time below, and the table and status at the foot. The caller gives its place and
 * width in calendar units, and ZoomBox receives them together with a fixed height. Colour carries
 * the warnings: the bar speaks for status and sync, and the name for a missing table or a pending
 * request.
 */
import { CakeIcon } from 'phosphor-react-native/src/icons/Cake';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { memo } from 'react';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text, type TextProps } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { type Booking, isVip } from '../../model/booking';
import { occasionLabel, spacedTableName } from '../../model/bookingLabels';
import { CARD_HEIGHT } from '../../model/calendar/calendarMetrics';
import { type TimeFormat, timeLabel } from '../../model/reservationTime';
import { BookingStatus } from '../shared/BookingStatus';
import { NEUTRAL_TILE, VIP_COLOR } from '../shared/bookingLook';
import { ZoomBox } from './ZoomBox';

/**
 * The full padding applies from a width of 54. A card 30 wide gets 10 on each side, which leaves
 * 10 for its content.
 */
const PADDING = 18;

function Small(text: TextProps) {
  return <Text size={12} lineHeight={16} weight="medium" color="secondaryText" numberOfLines={1} {...text} />;
}

/**
 * An empty table name reads as Unassigned. The table, cake and VIP mark keep their width, so when
 * the line is tight it is the status that may give way.
 */
function StatusLine({ booking }: { booking: Booking }) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  return (
    <View style={[styles.line, styles.lastLine]}>
      <Small style={styles.whole}>{spacedTableName(booking.table_name) || 'Unassigned'} ·</Small>
      <BookingStatus row={booking} size={12} iconSize={14} />
      {!!occasionLabel(booking) && <CakeIcon size={14} color={colors.positiveColor} style={styles.whole} />}
      {isVip(booking) && (
        <Small color={VIP_COLOR[mode]} style={styles.whole}>
          VIP
        </Small>
      )}
    </View>
  );
}

interface BookingCardProps {
  booking: Booking;
  left: number;
  top: number;
  width: number;
  experienceName?: string;
  timeFormat: TimeFormat;
}

/**
 * memo skips a card whose props are all identical, so an unchanged booking has to keep its object
 * identity to avoid a new render.
 */
export const BookingCard = memo(function BookingCard(props: BookingCardProps) {
  const { booking, experienceName, timeFormat, ...frame } = props;
  const { colors, mode } = useTheme();
  const styles = useStyles();
  const { status, table_id, guest_name, sync_state } = booking;
  const barColors: Partial<Record<Booking['status'], string>> = {
    seated: colors.positiveColor,
    confirmed: NEUTRAL_TILE[mode],
  };
  // A blocked sync overrides the status, and a status without an entry above falls through to the
  // negative colour too. A seated booking is therefore positive only while its sync is not
  // blocked.
  const barColor = (sync_state !== 'blocked' && barColors[status]) || colors.negativeColor;
  // This is independent of the bar: a confirmed booking without a table has a neutral bar, but a
  // negative name and a warning icon.
  const nameColor = table_id && status !== 'pending' ? 'primaryText' : 'negativeColor';
  return (
    <ZoomBox
      {...frame}
      role="listitem"
      height={CARD_HEIGHT}
      // More than this would push a very short booking's card past its end.
      horizontalPadding={Math.min(PADDING, frame.width / 3)}
      style={styles.card}
    >
      <View style={[styles.bar, { backgroundColor: barColor }]} />
      <View style={styles.line}>
        <Text
          size={14}
          lineHeight={20}
          weight="medium"
          color={nameColor}
          numberOfLines={1}
          style={layout.shrink}
        >
          {guest_name}
        </Text>
        {!table_id && <WarningCircleIcon size={16} color={colors.negativeColor} style={styles.whole} />}
        <View style={[styles.line, styles.party]}>
          <UsersIcon size={14} color={colors.secondaryText} />
          <Small>{booking.party_size}</Small>
        </View>
      </View>
      <View style={styles.line}>
        {!!experienceName && <Small style={layout.shrink}>{experienceName} ·</Small>}
        <Small style={styles.whole}>{timeLabel(booking.time, timeFormat)}</Small>
      </View>
      <StatusLine booking={booking} />
    </ZoomBox>
  );
});

/**
 * The automatic top margin pushes the last line to the foot of the card, and the automatic left
 * margin pushes the party size to its right edge.
 */
const useStyles = themedStyles(({ dark }) => ({
  card: {
    paddingVertical: 8,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: 'rgba(255, 255, 255, 0.1)',
    backgroundColor: dark ? 'rgba(255, 255, 255, 0.1)' : 'rgba(255, 255, 255, 0.5)',
    overflow: 'hidden',
  },
  bar: { position: 'absolute', left: 6, top: 8, bottom: 8, width: 3, borderRadius: 2 },
  line: { ...layout.row, gap: 4 },
  lastLine: { marginTop: 'auto' },
  party: { marginLeft: 'auto' },
  whole: { flexShrink: 0 },
}));
