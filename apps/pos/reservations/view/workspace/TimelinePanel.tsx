/*
 * Lists the bookings beside the floor, with the status counts for the cursor's time underneath.
 * One set of loaded bookings is used in two ways: narrowed by experience or room for the list, and
 * whole for capacity and counts. The list sends taps and scrubs back as workspace actions. During
 * a scrub the shared cursor runs ahead, and the store's copy of date and time catches up when the
 * scrub ends.
 */
import { type Ref, useMemo } from 'react';
import { View } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { useStore } from '@/lib/useStore';
import { openBooking } from '../../data/workspace/bookingDetail';
import { bookSlot } from '../../data/workspace/newBookings';
import type { Workspace } from '../../data/workspace/workspace';
import { chosenExperience, firstNight, isEngaged } from '../../data/workspace/workspaceState';
import type { Booking } from '../../model/booking';
import { isListedWith, usesRoom } from '../../model/experience';
import { slotStatusCounts } from '../../model/timeline/slotFigures';
import type { WeatherDay } from '../../model/weather';
import type { TimelineAdvance } from '../scrub/useHoldToAdvance';
import type { useScrubSound } from '../scrub/useScrubSound';
import { ReservationList } from '../timeline/ReservationList';
import { StatusPanel } from '../timeline/StatusPanel';
import { useReservations } from '../useReservations';

interface TimelinePanelProps {
  workspace: Workspace;
  roomId: string;
  width: number;
  scrubVisibility: SharedValue<number>;
  /**
   * Passed to the list as `scrubForwardRef`, so that the holder of the ref can advance the
   * timeline from outside this panel.
   */
  timeline: Ref<TimelineAdvance>;
  weatherDays: readonly WeatherDay[];
  clicks: ReturnType<typeof useScrubSound>;
}

/**
 * Nothing here reads the store's state, so one set of callbacks serves for the workspace's whole
 * life. `onTime` and `onScrubEnd` take the time before the date, the reverse of `onNew`.
 */
function timelineActions(workspace: Workspace) {
  return {
    onOpen: (id: string) => openBooking(workspace, id),
    onNew: (date: string, time: string) => bookSlot(workspace, date, time),
    onTime: (time: string, date: string) => workspace.moveCursor({ date, time }),
    onDate: (date: string) => workspace.moveCursor({ date }),
    // The cursor itself has moved already, and a new scrub may be moving it on.
    onScrubEnd: (cursorTime: string, cursorDate: string) => workspace.set({ cursorTime, cursorDate }),
  };
}

/** The side panel of the layout view. */
export function TimelinePanel(props: TimelinePanelProps) {
  const { workspace, roomId, width, scrubVisibility, timeline, weatherDays, clicks } = props;
  const state = useStore(workspace.store);
  const { service, experienceId, cursorDate, cursorTime } = state;
  const experience = chosenExperience(state);
  const firstDay = firstNight(state);
  const { rows } = useReservations(workspace.bookings);
  const actions = useMemo(() => timelineActions(workspace), [workspace]);

  // A chosen experience replaces the room filter, so its bookings are listed whichever room is on
  // show. With no experience chosen, a booking without a room appears under every room and is not
  // lost from view. Dates are compared as text, which matches calendar order only for year-first
  // dates with padded months and days.
  const listed = useMemo(() => {
    const isOfRoom = ({ room_id }: Booking) => !room_id || room_id === roomId;
    const belongs = experienceId ? isListedWith(experienceId, service.experiences) : isOfRoom;
    return rows.filter((row) => row.date >= firstDay && belongs(row));
  }, [rows, experienceId, service.experiences, roomId, firstDay]);
  // With no experience chosen, the tables of all rooms count, not just those of the room on show.
  const capacityTables = useMemo(
    () => service.tables.filter(({ room_id }) => !experience || usesRoom(experience, room_id)),
    [service.tables, experience],
  );
  const statuses = useMemo(
    () => slotStatusCounts(rows, { date: cursorDate, time: cursorTime }),
    [rows, cursorDate, cursorTime],
  );

  // `capacityRows` is unfiltered because a booking left out of the list still takes up seats.
  // `jumpCount` is the same counter that remounts the calendar, so one change of it reaches both
  // views. `selectedTime` is the store's settled time, while `scrubTime` is the live shared value.
  return (
    <View style={{ width }}>
      <ReservationList
        {...actions}
        rows={listed}
        capacityRows={rows}
        capacityTables={capacityTables}
        date={firstDay}
        selectedDate={cursorDate}
        selectedTime={cursorTime}
        jumpCount={state.calendarKey}
        experience={experience}
        weatherDays={weatherDays}
        timezone={service.timezone}
        advanceEnabled={!isEngaged(state)}
        scrubTime={workspace.cursor}
        scrubVisibility={scrubVisibility}
        scrubForwardRef={timeline}
        scrubTickSequence={clicks.sequence}
        onScrubTick={clicks.play}
      />
      <StatusPanel statuses={statuses} />
    </View>
  );
}
