import { useStore } from '@/lib/useStore';
import type { Booking } from '@/reservations/model/booking';
import { WalkInBookingModal } from '@/reservations/view/WalkInBookingModal';
import { followWalkIn } from '../../data/service/floorArrivals';
import type { TableService } from '../../data/service/tableService';
import { SeparateTablesModal } from '../SeparateTablesModal';

export function ServiceDialogs({ service }: { service: TableService }) {
  const { walkIn, separation, separatingTableId, busy } = useStore(service.store);
  const roomId = useStore(service.plan.store, (state) => state.roomId);

  function onWalkInSaved(booking: Booking) {
    followWalkIn(booking);
    service.refresh();
  }

  return (
    <>
      {walkIn && (
        <WalkInBookingModal
          restaurantId={service.plan.restaurantId}
          roomId={roomId}
          {...walkIn}
          onClose={service.closeWalkIn}
          onSaved={onWalkInSaved}
        />
      )}
      {separation && (
        <SeparateTablesModal
          tables={separation.tables}
          busyTableId={busy ? separatingTableId : null}
          onSelect={service.chooseSeparationTable}
          onClose={service.cancelSeparation}
        />
      )}
    </>
  );
}
