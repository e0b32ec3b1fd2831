/*
 * Draws the bar above the reservations workspace: pills that switch between layout and calendar,
 * rows of choices for the view in use, and the day controls. The layout's room comes from the
 * props and goes back through a callback, while the calendar's room and experience live in the
 * workspace store. Presses therefore either update the store or call the parent, and the pills are
 * redrawn from whichever of the two holds the choice. A long press on the layout pill opens a menu
 * whose open state is local.
 */
import { SquaresFourIcon } from 'phosphor-react-native/src/icons/SquaresFour';
import { type RefObject, useState } from 'react';
import { View } from 'react-native';
import type { RoomSummary } from '@/floor/model/floorRecords';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { RestaurantIcon } from '@/ui/icons/RestaurantIcon';
import { layout } from '@/ui/layout';
import { HeaderPill } from '@/ui/tabs/HeaderPill';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { chooseExperience } from '../../data/workspace/serviceSettings';
import type { Workspace } from '../../data/workspace/workspace';
import { NO_TABLE_CHOICE } from '../../data/workspace/workspaceState';
import type { TimelineAdvance } from '../scrub/useHoldToAdvance';
import { DayControls } from './DayControls';
import { Divider, RESERVATIONS_HEADER_HEIGHT } from './headerLook';
import { LayoutMenu } from './LayoutMenu';

interface PillRowProps {
  label: string;
  choices: readonly { id: string; name: string }[];
  chosenId: string;
  onChoose(id: string): void;
}

/**
 * A divider followed by pills that scroll sideways when they don't fit. It holds no choice itself:
 * the pill whose id equals `chosenId` is selected, and none is when no id matches.
 */
function PillRow({ label, choices, chosenId, onChoose }: PillRowProps) {
  const styles = useStyles();
  return (
    <>
      <Divider />
      <DragScrollView
        horizontal
        accessibilityLabel={label}
        showsHorizontalScrollIndicator={false}
        style={styles.pillRow}
        contentContainerStyle={styles.pills}
      >
        {choices.map(({ id, name }) => (
          <HeaderPill key={id} label={name} selected={id === chosenId} onPress={() => onChoose(id)} />
        ))}
      </DragScrollView>
    </>
  );
}

interface ReservationsHeaderProps {
  workspace: Workspace;
  rooms: readonly RoomSummary[];
  /**
   * Marks the pill in the layout's room row only. The calendar's row goes by `calendarRoomId` from
   * the store, so the two views can stand on different rooms.
   */
  roomId: string;
  sidebarWidth: number;
  timeline: RefObject<TimelineAdvance | null>;
  onRoom(roomId: string): void;
  onEditLayout(): void;
}

/**
 * Placed ahead of the real rooms in the calendar's row only. Pressing it stores its id in
 * `calendarRoomId` just as a room's would be, so it must stay distinct from every room id.
 */
const ALL_ROOMS = { id: '', name: 'All rooms' };

/**
 * Switching to the calendar merges NO_TABLE_CHOICE into the same store update as the view, so no
 * reader sees the new view with the old table choice. Switching to the layout sets the view alone.
 */
export function ReservationsHeader(props: ReservationsHeaderProps) {
  const { workspace, rooms, roomId, sidebarWidth, timeline, onRoom, onEditLayout } = props;
  const { colors } = useTheme();
  const styles = useStyles();
  const { view, service, experienceId, calendarRoomId } = useStore(workspace.store);
  const [isMenuOpen, setMenuOpen] = useState(false);
  // Every view other than 'layout' counts as the calendar here, so exactly one of the two view
  // pills is selected.
  const isLayout = view === 'layout';
  // The icons are handed to the pills as finished elements, so their colour has to be worked out
  // here from the same flag that selects the pill.
  const icon = (selected: boolean) => ({
    size: 20,
    color: selected ? colors.primaryText : colors.secondaryText,
  });

  return (
    <View style={[layout.row, styles.header]}>
      <View style={[layout.row, styles.choices]}>
        <HeaderPill
          label="Layout"
          icon={<RestaurantIcon {...icon(isLayout)} />}
          selected={isLayout}
          onPress={() => workspace.set({ view: 'layout' })}
          onLongPress={() => setMenuOpen(true)}
        />
        <HeaderPill
          label="Calendar"
          icon={<SquaresFourIcon {...icon(!isLayout)} />}
          selected={!isLayout}
          onPress={() => workspace.set({ view: 'calendar', ...NO_TABLE_CHOICE })}
        />
        {isLayout ? (
          <PillRow label="Rooms" choices={rooms} chosenId={roomId} onChoose={onRoom} />
        ) : (
          <>
            <PillRow
              label="Calendar rooms"
              choices={[ALL_ROOMS, ...rooms]}
              chosenId={calendarRoomId}
              onChoose={(id) => workspace.set({ calendarRoomId: id })}
            />
            <PillRow
              label="Calendar experiences"
              choices={service.experiences.filter(({ active }) => active)}
              chosenId={experienceId}
              onChoose={(id) => chooseExperience(workspace, id)}
            />
          </>
        )}
      </View>
      <DayControls workspace={workspace} sidebarWidth={sidebarWidth} timeline={timeline} />
      {isMenuOpen && (
        <LayoutMenu workspace={workspace} onEditLayout={onEditLayout} onClose={() => setMenuOpen(false)} />
      )}
    </View>
  );
}

/**
 * The choices take the width that the day controls leave. A pill row never grows past its content
 * but may shrink, and then scrolls; in the calendar two such rows share the space.
 */
const useStyles = themedStyles(({ dark }) => ({
  header: {
    height: RESERVATIONS_HEADER_HEIGHT,
    borderBottomWidth: 1,
    borderBottomColor: dark ? 'rgba(255,255,255,0.05)' : 'rgba(0,0,0,0.05)',
  },
  choices: { flex: 1, gap: 6, paddingLeft: 16 },
  pillRow: { flexGrow: 0, flexShrink: 1 },
  pills: { alignItems: 'center', gap: 4, padding: 4 },
}));
