import { memo } from 'react';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { savedRoom } from '@/floor/data/plan/floorPlanState';
import { useStore } from '@/lib/useStore';
import type { Booking } from '@/reservations/model/booking';
import { ReservationsWorkspace } from '@/reservations/view/ReservationsWorkspace';
import { showScreen } from '@/session/data/navigation';
import { followWalkIn } from '../../data/service/floorArrivals';

function serveWalkIn(booking: Booking) {
  followWalkIn(booking);
  showScreen('restaurant-floor');
}

/** The reservations workspace, on the room that table service shows too. */
export const ReservationsLayer = memo(function ReservationsLayer({ plan }: { plan: FloorPlan }) {
  const state = useStore(plan.store);
  return (
    <ReservationsWorkspace
      restaurantId={plan.restaurantId}
      room={savedRoom(state)}
      rooms={state.rooms}
      roomId={state.roomId}
      loading={state.loading}
      initialCamera={plan.camera()}
      onRoom={plan.selectRoom}
      onCamera={plan.storeCamera}
      onEditLayout={plan.editor.open}
      onWalkInArrived={serveWalkIn}
    />
  );
});
