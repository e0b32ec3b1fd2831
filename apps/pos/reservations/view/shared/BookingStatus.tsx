import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { Booking } from '../../model/booking';
import { reservationStatusLabel } from '../../model/statusLabels';
import { statusColor } from './bookingLook';

/** The status in words, after its icon, for a row that spaces them. */
export function BookingStatus({ row, size }: { row: Booking; size: number }) {
  const { colors } = useTheme();
  const color = statusColor(row);
  return (
    <>
      {row.running_late && <ClockIcon size={16} color={colors.secondaryText} />}
      {color === 'positiveColor' && <CheckCircleIcon size={16} color={colors.positiveColor} />}
      <Text size={size} weight="medium" color={color}>
        {reservationStatusLabel(row)}
      </Text>
    </>
  );
}
