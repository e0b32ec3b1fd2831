import { memo } from 'react';
import { View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { BarTabsView } from '@/kitchen/view/drafts/BarTabsView';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { ServiceDrawer } from '../drawer/ServiceDrawer';
import { LayoutEditorBar } from './LayoutEditorBar';
import { RoomContent } from './RoomContent';
import { ServiceDialogs } from './ServiceDialogs';
import { ServiceHeader } from './ServiceHeader';
import { ServiceOverlays } from './ServiceOverlays';
import { useServiceCanvas } from './useServiceCanvas';
import { useTableService } from './useTableService';

/** The floor, in service or in the layout editor. One canvas serves both, so the view stays where it is. */
export const FloorLayer = memo(function FloorLayer({ plan }: { plan: FloorPlan }) {
  const { colors } = useTheme();
  const { service, sessions, availability } = useTableService(plan);
  const canvas = useServiceCanvas(service, sessions);
  const editing = useStore(plan.store, (state) => state.editing);
  const showsQuickTabs = useStore(service.store, (state) => state.view === 'quickTabs') && !editing;
  const drawerProgress = useSharedValue(0);
  const inService = { service, sessions, drawerProgress };

  return (
    <View style={[layout.fill, { backgroundColor: colors.background, overflow: 'hidden' }]}>
      {editing ? <LayoutEditorBar plan={plan} /> : <ServiceHeader {...inService} />}
      {showsQuickTabs ? (
        <BarTabsView onMove={service.startSeating} />
      ) : (
        <View style={layout.fill}>
          <RoomContent plan={plan} service={canvas} />
          {!editing && <ServiceOverlays {...inService} />}
        </View>
      )}
      {!editing && !showsQuickTabs && <ServiceDrawer {...inService} availability={availability} />}
      <ServiceDialogs service={service} />
    </View>
  );
});
