import { XIcon } from 'phosphor-react-native/src/icons/X';
import { StyleSheet } from 'react-native';
import { displayedRoom } from '@/floor/data/plan/floorPlanState';
import { findTable } from '@/floor/model/floorRecords';
import { useStore } from '@/lib/useStore';
import { PosSideDrawer } from '@/ui/drawer/PosSideDrawer';
import { useBackPress } from '@/ui/screens/useBackPress';
import { useTheme } from '@/ui/theme/useTheme';
import { sessionAtTable, tableSessionTitle } from '../../model/tableSession';
import { SERVICE_HEADER_HEIGHT, type ServiceProps, TABLE_DRAWER_WIDTH } from '../floor-plan/serviceProps';
import type { AvailabilityState } from '../useTableAvailability';
import { DrawerMessage } from './DrawerMessage';
import { SessionElapsedTime } from './SessionElapsedTime';
import { TableDrawerContent } from './TableDrawerContent';

export function ServiceDrawer(props: ServiceProps & { availability: AvailabilityState }) {
  const { service, sessions, availability, drawerProgress } = props;
  const { colors } = useTheme();
  const state = useStore(service.store);
  const room = useStore(service.plan.store, (plan) => (plan.loading ? null : displayedRoom(plan)));
  const isAway = !room || state.drawerPhase === 'away';
  useBackPress(service.drawer.requestClose, !isAway);
  if (isAway) return null;

  const table = findTable(room, state.drawerTableId);
  const session = sessionAtTable(sessions, state.drawerTableId);
  return (
    <PosSideDrawer
      width={TABLE_DRAWER_WIDTH}
      title={tableSessionTitle(session, table?.name ?? 'Tables')}
      titleFontSize={16}
      headerRowHeight={SERVICE_HEADER_HEIGHT}
      headerLeadingDivider
      headerRight={session && <SessionElapsedTime startedAt={session.started_at} />}
      backLabel="Close"
      backIcon={<XIcon size={18} color={colors.iconColor} />}
      scrollable={false}
      contentContainerStyle={styles.body}
      animationProgress={drawerProgress}
      animateEntrance={state.slidesIn}
      openRequest={state.openRequest}
      closeRequested={state.drawerPhase === 'closing'}
      onDismissStart={service.drawer.requestClose}
      onBack={service.drawer.finishClose}
    >
      {table ? (
        <TableDrawerContent
          key={table.id}
          table={table}
          session={state.payingSession ?? session}
          availability={availability}
          onNewWalkIn={() => service.openWalkIn(table.id, true)}
          onMove={service.startMove}
          onEnded={service.refresh}
          onCheckout={service.drawer.holdForCheckout}
        />
      ) : (
        <DrawerMessage title="No table selected" text="Select a table to open it or manage tickets." />
      )}
    </PosSideDrawer>
  );
}

const styles = StyleSheet.create({ body: { paddingHorizontal: 0 } });
