import { MartiniIcon } from 'phosphor-react-native/src/icons/Martini';
import { PencilSimpleIcon } from 'phosphor-react-native/src/icons/PencilSimple';
import { SubtractSquareIcon } from 'phosphor-react-native/src/icons/SubtractSquare';
import { UniteSquareIcon } from 'phosphor-react-native/src/icons/UniteSquare';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated from 'react-native-reanimated';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { RestaurantIcon } from '@/ui/icons/RestaurantIcon';
import { layout } from '@/ui/layout';
import { HeaderPill } from '@/ui/tabs/HeaderPill';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { sessionAtTable } from '../../model/tableSession';
import { StaffCallBanners } from '../overlays/StaffCallBanners';
import { TicketButton } from '../TicketButton';
import { SERVICE_HEADER_HEIGHT, type ServiceProps, useDrawerClearance } from './serviceProps';

/** On a narrower screen the buttons' words and the drawer would leave the rooms no space. */
const WORDED_BUTTONS_WIDTH = 1180;

function RoomPills({ plan }: { plan: FloorPlan }) {
  const styles = useStyles();
  const { rooms, roomId, busy } = useStore(plan.store);
  return (
    <DragScrollView
      horizontal
      accessibilityLabel="Restaurant rooms"
      showsHorizontalScrollIndicator={false}
      style={layout.fill}
      contentContainerStyle={styles.rooms}
    >
      {rooms.map(({ id, name }) => (
        <HeaderPill
          key={id}
          label={name}
          selected={id === roomId}
          disabled={busy}
          onPress={() => plan.selectRoom(id)}
        />
      ))}
    </DragScrollView>
  );
}

function FloorButtons({ service, sessions, drawerProgress }: ServiceProps) {
  const styles = useStyles();
  const clearance = useDrawerClearance(drawerProgress);
  const { selectedId, busy: isLayoutBusy, document } = useStore(service.plan.store);
  const busy = useStore(service.store, (state) => state.busy);
  const iconOnly = useWindowDimensions().width < WORDED_BUTTONS_WIDTH;
  const joinButton = sessionAtTable(sessions, selectedId)?.joined_table_ids.length
    ? { label: 'Separate tables', icon: SubtractSquareIcon, onPress: service.beginSeparation }
    : { label: 'Join tables', icon: UniteSquareIcon, onPress: service.startJoin };
  return (
    <Animated.View style={[layout.row, styles.buttons, clearance]}>
      <TicketButton subtle {...joinButton} iconOnly={iconOnly} disabled={busy || !document} />
      <TicketButton
        label="Edit layout"
        icon={PencilSimpleIcon}
        iconOnly={iconOnly}
        disabled={isLayoutBusy || !document}
        onPress={service.plan.editor.open}
      />
    </Animated.View>
  );
}

/** The floor's header outside the editor: its two views, its rooms, and what can be done to its tables. */
export function ServiceHeader(props: ServiceProps) {
  const { service } = props;
  const styles = useStyles();
  const { colors } = useTheme();
  const showsFloor = useStore(service.store, (state) => state.view === 'restaurant');
  const iconColor = (selected: boolean) => (selected ? colors.iconColor : colors.secondaryText);
  return (
    <View style={[layout.row, styles.header]}>
      <View style={layout.row}>
        <HeaderPill
          label="Restaurant"
          icon={<RestaurantIcon size={22} color={iconColor(showsFloor)} />}
          selected={showsFloor}
          onPress={service.showFloor}
        />
        <HeaderPill
          label="Quick tabs"
          icon={<MartiniIcon size={20} color={iconColor(!showsFloor)} />}
          selected={!showsFloor}
          onPress={service.showQuickTabs}
        />
      </View>
      {showsFloor ? (
        <>
          <View style={styles.divider} />
          <RoomPills plan={service.plan} />
          <FloorButtons {...props} />
        </>
      ) : (
        // Over the tabs they would cover the first one's name and buttons.
        <View style={styles.calls}>
          <StaffCallBanners {...props} />
        </View>
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  header: {
    height: SERVICE_HEADER_HEIGHT,
    gap: 12,
    paddingLeft: 16,
    paddingRight: 20,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.tabHeaderBorder,
  },
  divider: { width: 1, height: 30, backgroundColor: colors.tabHeaderBorder },
  rooms: { alignItems: 'center', gap: 4, padding: 4 },
  buttons: { gap: 8 },
  calls: { flex: 1, alignSelf: 'stretch', top: -6 },
}));
