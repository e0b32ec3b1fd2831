/*
 * Renders a booking's status as a run of icons and a label, without a container, so the row around
 * it decides the spacing. One colour, derived from the status and the sync state, is shared by
 * them all.
 */
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { CloudArrowUpIcon } from 'phosphor-react-native/src/icons/CloudArrowUp';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { Booking } from '../../model/booking';
import { reservationStatusLabel } from '../../model/statusLabels';

/**
 * A blocked sync outranks the status: a seated booking that is blocked turns negative, and so
 * loses its check mark too, as that icon is shown by colour.
 */
function statusColor({ status, sync_state }: Booking) {
  if (sync_state === 'blocked') return 'negativeColor';
  return status === 'seated' ? 'positiveColor' : 'secondaryText';
}

/** The status in words, after its icon, for a row that spaces them, and whether the backend has yet to hear of it. */
export function BookingStatus({
  row,
  size,
  iconSize = 16,
}: {
  row: Booking;
  size: number;
  iconSize?: number;
}) {
  const { colors } = useTheme();
  const color = statusColor(row);
  // Icons keep their size while the label may shrink, so in a narrow row the text is cut first.
  const icon = { size: iconSize, color: colors[color], style: { flexShrink: 0 } };
  return (
    <>
      {row.running_late && <ClockIcon {...icon} />}
      {color === 'positiveColor' && <CheckCircleIcon {...icon} />}
      <Text size={size} weight="medium" color={color} numberOfLines={1} style={layout.shrink}>
        {reservationStatusLabel(row)}
      </Text>
      {row.sync_state === 'pending' && <CloudArrowUpIcon {...icon} />}
    </>
  );
}
