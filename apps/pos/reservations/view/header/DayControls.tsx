import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { type RefObject, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { addDays } from '@/lib/zonedTime';
import { onAppStateChange } from '@/platform/appState';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { useTickingNow } from '@/ui/useTickingNow';
import { goToToday, leaveLastNight } from '../../data/workspace/serviceSettings';
import type { Workspace } from '../../data/workspace/workspace';
import { isEngaged } from '../../data/workspace/workspaceState';
import { shortDayLabel } from '../../model/bookingLabels';
import { restaurantNow } from '../../model/reservationTime';
import { ScrubClock } from '../scrub/ScrubClock';
import type { TimelineAdvance } from '../scrub/useHoldToAdvance';
import { NewButton } from '../shared/NewButton';
import { ExperienceChooser } from './ExperienceChooser';
import { Divider, HeaderButton } from './headerLook';

interface DayControlsProps {
  workspace: Workspace;
  sidebarWidth: number;
  timeline: RefObject<TimelineAdvance | null>;
}

const CALENDAR_WIDTH = 300;
const TODAY_WIDTH = 72;
const GAP = 4;
/** A shorter press is a tap. */
const HOLD_MS = 300;
const MIDNIGHT_CHECK_MS = 60_000;

/** Holding the button advances the timeline; a screen reader, which cannot hold, gets one step. */
function useHoldProps(timeline: DayControlsProps['timeline']): TouchableProps {
  useEffect(() => onAppStateChange((active) => active || timeline.current?.hold(false)), [timeline]);
  return {
    delayLongPress: HOLD_MS,
    onLongPress: () => timeline.current?.hold(true),
    onPressOut: () => timeline.current?.hold(false),
    accessibilityActions: [{ name: 'longpress', label: 'Advance reservation timeline 15 minutes' }],
    onAccessibilityAction: () => timeline.current?.step(),
  };
}

/** The header's right end, which stands above the timeline. */
export function DayControls({ workspace, sidebarWidth, timeline }: DayControlsProps) {
  const { colors } = useTheme();
  const state = useStore(workspace.store);
  const { view, cursorDate: date, service } = state;
  const holdProps = useHoldProps(timeline);
  const now = useTickingNow(MIDNIGHT_CHECK_MS);
  const today = restaurantNow(service.timezone, now).date;
  const engaged = isEngaged(state);
  // biome-ignore lint/correctness/useExhaustiveDependencies: at each tick, and as soon as staff are done
  useEffect(() => leaveLastNight(workspace), [workspace, now, engaged]);
  const isLayout = view === 'layout';
  const isAnotherDay = !!date && date !== today;
  const width = (isLayout ? sidebarWidth : CALENDAR_WIDTH) + (isAnotherDay ? TODAY_WIDTH + GAP : 0);

  return (
    <View style={[layout.row, styles.controls, { width }]}>
      {isLayout && <ExperienceChooser workspace={workspace} />}
      {isLayout && <ScrubClock time={workspace.cursor} />}
      <Divider />
      <Touchable
        aria-label="Previous day"
        disabled={!isAnotherDay}
        onPress={() => workspace.goToDate(addDays(date, -1))}
      >
        <View style={[layout.centered, styles.previous, !isAnotherDay && styles.dimmed]}>
          <CaretLeftIcon size={16} color={colors.primaryText} />
        </View>
      </Touchable>
      <HeaderButton
        aria-label="Next day"
        width={30}
        disabled={!date}
        onPress={() => workspace.goToDate(addDays(date, 1))}
      >
        <CaretRightIcon size={16} color={colors.primaryText} />
      </HeaderButton>
      <Touchable
        aria-label="Choose date"
        disabled={!date}
        onPress={() => workspace.set({ dialog: 'date' })}
        style={[styles.date, !isLayout && layout.fill]}
      >
        <Label align="center" numberOfLines={1} allowFontScaling={false}>
          {date ? shortDayLabel(date).replace(',', '') : 'Loading…'}
        </Label>
      </Touchable>
      {isAnotherDay && (
        <HeaderButton aria-label="Today" width={TODAY_WIDTH} onPress={() => goToToday(workspace)}>
          <Label>Today</Label>
        </HeaderButton>
      )}
      <NewButton
        aria-label="New reservation"
        onPress={() => workspace.set({ dialog: 'new' })}
        {...(isLayout && holdProps)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  controls: { gap: GAP, paddingHorizontal: 7 },
  previous: { width: 30, height: 30 },
  dimmed: { opacity: 0.35 },
  // Wide enough for any date, so that the day buttons stay put under a finger that steps through the week.
  date: { width: 88, height: 44, justifyContent: 'center' },
});
