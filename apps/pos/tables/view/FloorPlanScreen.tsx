import { View } from 'react-native';
import { useStore } from '@/lib/useStore';
import type { FloorPlanMode } from '@/session/model/mainScreens';
import { useTill } from '@/session/view/useTill';
import { layout } from '@/ui/layout';
import { RetainedScreen } from '@/ui/screens/RetainedScreen';
import { FloorLayer } from './floor-plan/FloorLayer';
import { ReservationsLayer } from './floor-plan/ReservationsLayer';
import { useFloorPlan } from './floor-plan/useFloorPlan';

/** One screen behind "Restaurant" and "Reservations", so that both show the same room and share one editor. */
export function FloorPlanScreen({ mode }: { mode: FloorPlanMode }) {
  const { restaurant } = useTill();
  const plan = useFloorPlan(restaurant.id, mode);
  const editing = useStore(plan.store, (state) => state.editing);
  return (
    <View style={layout.fill}>
      <RetainedScreen active={mode === 'reservation' && !editing}>
        <ReservationsLayer plan={plan} />
      </RetainedScreen>
      <RetainedScreen active={mode === 'restaurant' || editing}>
        <FloorLayer plan={plan} />
      </RetainedScreen>
    </View>
  );
}
