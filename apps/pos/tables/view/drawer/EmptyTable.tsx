import { type FloorTable, seatCount } from '@/floor/model/floorRecords';
import { Touchable } from '@/ui/buttons/Touchable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTickingNow } from '@/ui/useTickingNow';
import { tableAvailability } from '../../model/tableAvailability';
import { TicketButton } from '../TicketButton';
import type { AvailabilityState } from '../useTableAvailability';
import { DrawerMessage } from './DrawerMessage';

interface EmptyTableProps {
  table: FloorTable;
  bookings: AvailabilityState;
  onNewWalkIn(): void;
}

export function EmptyTable({ table, bookings: { data, error, refresh }, onNewWalkIn }: EmptyTableProps) {
  const now = useTickingNow(30_000);

  if (error) {
    return (
      <Touchable onPress={refresh} style={[layout.fill, layout.centered]}>
        <Text weight="medium">Retry</Text>
      </Touchable>
    );
  }
  if (!data) {
    return <LoadingIndicator accessibilityLabel="Loading table availability" style={layout.fill} />;
  }

  const availability = tableAvailability(table.id, data.reservations, now, data.timezone);
  const { reservedNow, shortSeating, minutesUntilNext: minutes } = availability;
  return (
    <DrawerMessage
      title="Table empty"
      text={reservedNow ? 'This table is unoccupied but reserved now.' : availability.description}
    >
      {!reservedNow && (
        <TicketButton
          label={shortSeating ? 'Create short seating' : 'New walk in'}
          height={30}
          disabled={seatCount(table) === 0}
          onPress={onNewWalkIn}
        />
      )}
      {shortSeating && (
        <Text color="secondaryText">{`Next seating in ${minutes} ${minutes === 1 ? 'minute' : 'minutes'}.`}</Text>
      )}
    </DrawerMessage>
  );
}
