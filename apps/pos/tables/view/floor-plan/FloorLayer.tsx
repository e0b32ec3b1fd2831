import { View } from 'react-native';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { useTableSessions } from '../useTableSessions';
import { LayoutEditorBar } from './LayoutEditorBar';
import { RoomContent } from './RoomContent';
import { ServiceHeader } from './ServiceHeader';

/** The floor, in service or in the layout editor. One canvas serves both, so the view stays where it is. */
export function FloorLayer({ plan }: { plan: FloorPlan }) {
  const { colors } = useTheme();
  const editing = useStore(plan.store, (state) => state.editing);
  const { sessions } = useTableSessions(plan.restaurantId);
  const joinedTableGroups = sessions
    .filter(({ ended_at, joined_table_ids }) => !ended_at && joined_table_ids.length > 0)
    .map(({ table_id, joined_table_ids }) => [table_id, ...joined_table_ids]);
  return (
    <View style={[layout.fill, { backgroundColor: colors.background }]}>
      {editing ? <LayoutEditorBar plan={plan} /> : <ServiceHeader plan={plan} />}
      <RoomContent plan={plan} service={{ onSelect: plan.select, joinedTableGroups }} />
    </View>
  );
}
