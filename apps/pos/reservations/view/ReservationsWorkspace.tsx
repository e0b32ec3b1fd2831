/*
 * Lays out the reservations screen and holds what its parts share: the workspace, the sidebar's
 * width, the scrub's visibility, the weather and the click sound. The header and the main area are
 * there in each view, while the timeline panel is mounted in the layout view alone. Dialogs,
 * drawers and the scrub clock come after the body, so they are drawn over it.
 */
import { useRef } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { useStore } from '@/lib/useStore';
import { BlurTarget } from '@/ui/glass/BlurTarget';
import { OverlayBlurTargetContext } from '@/ui/glass/blurTargets';
import { layout } from '@/ui/layout';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { useTheme } from '@/ui/theme/useTheme';
import { chosenExperience } from '../data/workspace/workspaceState';
import { ReservationDetail } from './detail/ReservationDetail';
import { ReservationsHeader } from './header/ReservationsHeader';
import { ScrubClockOverlay } from './scrub/ScrubClockOverlay';
import type { TimelineAdvance } from './scrub/useHoldToAdvance';
import { TIMELINE_CLICK, useScrubSound } from './scrub/useScrubSound';
import { useReservationWeather } from './weather/useReservationWeather';
import { GuestProfile } from './workspace/GuestProfile';
import { MainArea } from './workspace/MainArea';
import { TimelinePanel } from './workspace/TimelinePanel';
import { type ReservationsWorkspaceProps, useWorkspace } from './workspace/useWorkspace';
import { WorkspaceDialogs } from './workspace/WorkspaceDialogs';

/**
 * Compares physical pixels, not layout units: a width of 960 at scale 2 makes 1920 and gives 390.
 * Rounding keeps a fractional scale from landing just short of the limit.
 */
function useSidebarWidth(): number {
  const { width, scale } = useWindowDimensions();
  return Math.round(width * scale) >= 1920 ? 390 : 400;
}

/**
 * The effect consists of its cleanup alone, which sets the value back to 0 so that a scrub cut
 * short does not leave the clock showing.
 */
function useScrubVisibility() {
  const visibility = useSharedValue(0);
  useVisibleEffect(() => () => visibility.set(0), [visibility]);
  return visibility;
}

/** The body of the reservations screen: the floor beside the timeline, or the calendar. */
export function ReservationsWorkspace(props: ReservationsWorkspaceProps) {
  const { rooms, roomId, onRoom, onEditLayout } = props;
  const { colors } = useTheme();
  const workspace = useWorkspace(props);
  const view = useStore(workspace.store, (state) => state.view);
  const experience = useStore(workspace.store, chosenExperience);
  const anchorDate = useStore(workspace.store, (state) => state.anchorDate);
  // Held here, so that a look at the calendar neither unloads the clicks nor asks for the weather again.
  const weatherDays = useReservationWeather(workspace.restaurantId, anchorDate);
  const clicks = useScrubSound(TIMELINE_CLICK);
  // The header, the panel and the detail drawer take the same width, so that their edges line up.
  const sidebarWidth = useSidebarWidth();
  const scrubVisibility = useScrubVisibility();
  // Shared by the header and the timeline panel, which are siblings. It starts as null, and no
  // panel is mounted outside the layout view, so a reader must allow for null.
  const timeline = useRef<TimelineAdvance>(null);
  // Marks the header and body as what the scrub clock blurs. The clock is rendered outside that
  // target, so that it is not part of its own background, and gets the ref through the context.
  const blurTarget = useRef<View>(null);

  return (
    <View style={styles.frame}>
      <BlurTarget targetRef={blurTarget} style={[layout.fill, { backgroundColor: colors.background }]}>
        <ReservationsHeader {...{ workspace, rooms, roomId, sidebarWidth, timeline, onRoom, onEditLayout }} />
        <View style={styles.body}>
          <MainArea workspace={workspace} host={props} />
          {view === 'layout' && (
            <TimelinePanel
              {...{ workspace, roomId, scrubVisibility, timeline, weatherDays, clicks }}
              width={sidebarWidth}
            />
          )}
        </View>
      </BlurTarget>
      <WorkspaceDialogs workspace={workspace} roomId={roomId} />
      <ReservationDetail workspace={workspace} drawerWidth={sidebarWidth} />
      <GuestProfile workspace={workspace} />
      <OverlayBlurTargetContext value={blurTarget}>
        <ScrubClockOverlay
          cursor={workspace.cursor}
          visibility={scrubVisibility}
          experienceName={experience?.name}
        />
      </OverlayBlurTargetContext>
    </View>
  );
}

const styles = StyleSheet.create({
  // The drawers slide in from beyond its edge.
  frame: { flex: 1, overflow: 'hidden' },
  body: { flex: 1, flexDirection: 'row' },
});
