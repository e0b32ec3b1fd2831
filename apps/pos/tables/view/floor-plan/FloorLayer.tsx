import { View } from 'react-native';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { LayoutEditorBar } from './LayoutEditorBar';
import { RoomContent } from './RoomContent';
import { ServiceHeader } from './ServiceHeader';

/** The floor, in service or in the layout editor. One canvas serves both, so the view stays where it is. */
export function FloorLayer({ plan }: { plan: FloorPlan }) {
  const { colors } = useTheme();
  const editing = useStore(plan.store, (state) => state.editing);
  return (
    <View style={[layout.fill, { backgroundColor: colors.background }]}>
      {editing ? <LayoutEditorBar plan={plan} /> : <ServiceHeader plan={plan} />}
      <RoomContent plan={plan} service={{ onSelect: plan.select }} />
    </View>
  );
}
