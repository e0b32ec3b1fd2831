import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { PosSideDrawer } from '@/ui/drawer/PosSideDrawer';
import { ActionMenuRows } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { useBackPress } from '@/ui/screens/useBackPress';
import { Text } from '@/ui/Text';
import { closeDetail, detailActions } from '../../data/workspace/bookingDetail';
import type { Workspace } from '../../data/workspace/workspace';
import { stayLabel } from '../../model/bookingLabels';
import { withoutSeconds } from '../../model/reservationTime';
import { bookingMenu } from '../../model/workspace/bookingMenu';
import { RESERVATIONS_HEADER_HEIGHT } from '../header/headerLook';
import { PromptToasts } from '../workspace/PromptToasts';
import { useSelectedBooking } from '../workspace/useWorkspace';
import { ReservationView } from './ReservationView';

const MENU_WIDTH = 380;
const WIDEST_NOTICE = 440;
const PROMPT_MARGIN = 12;
const NARROWEST_PROMPT = 280;

/** A prompt stays until it is answered, so it stands beside the menu, and beside notices that stay as long. */
function PromptsAside({ workspace }: { workspace: Workspace }) {
  const room = (useWindowDimensions().width - WIDEST_NOTICE) / 2 - 2 * PROMPT_MARGIN;
  return (
    <View style={[styles.prompts, { width: Math.max(NARROWEST_PROMPT, room) }]}>
      <PromptToasts workspace={workspace} />
    </View>
  );
}

/** The selected booking as a menu of actions or in the side drawer, and the prompts, which lie over either. */
export function ReservationDetail({ workspace, drawerWidth }: { workspace: Workspace; drawerWidth: number }) {
  const { detail, busy, selectingTable } = useStore(workspace.store);
  const row = useSelectedBooking(workspace);
  const close = () => closeDetail(workspace);
  const isDrawerOpen = !!row && detail === 'drawer' && !selectingTable;
  useBackPress(close, isDrawerOpen);

  if (row && detail === 'menu') {
    const title = `${withoutSeconds(row.time)} · ${row.guest_name}`;
    const options = bookingMenu(row, detailActions(workspace, row)).map((action) => ({
      ...action,
      key: action.label,
      disabled: busy || action.disabled,
    }));
    return (
      <PosModal visible onClose={close}>
        <PosModalPanel style={styles.menu}>
          <ScrollView>
            <Text
              role="heading"
              size={16}
              weight="medium"
              align="center"
              numberOfLines={1}
              style={styles.heading}
            >
              {title}
            </Text>
            <ActionMenuRows title={title} options={options} />
          </ScrollView>
        </PosModalPanel>
        <PromptsAside workspace={workspace} />
        <SessionToastStack />
      </PosModal>
    );
  }

  return (
    <>
      {isDrawerOpen && (
        <PosSideDrawer
          title="Reservation"
          width={drawerWidth}
          headerRowHeight={RESERVATIONS_HEADER_HEIGHT}
          headerBorderColor="rgba(255,255,255,0.05)"
          headerRight={
            <Text size={16} color="secondaryText">
              {stayLabel(row)}
            </Text>
          }
          scrollable={false}
          contentContainerStyle={styles.drawerContent}
          onBack={close}
        >
          <ReservationView row={row} busy={busy} actions={detailActions(workspace, row)} />
        </PosSideDrawer>
      )}
      <PromptsAside workspace={workspace} />
    </>
  );
}

const styles = StyleSheet.create({
  prompts: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: PROMPT_MARGIN,
    zIndex: 1,
    pointerEvents: 'box-none',
  },
  menu: { width: MENU_WIDTH, maxWidth: '100%', maxHeight: '90%', margin: 20 },
  // Low, so that the ten rows of a confirmed booking fit on a small tablet.
  heading: { paddingHorizontal: 20, paddingVertical: 13 },
  drawerContent: { paddingHorizontal: 0 },
});
