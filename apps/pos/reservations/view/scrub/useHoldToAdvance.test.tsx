// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { createRef } from 'react';
import type { FlatList } from 'react-native';
import { makeMutable, useAnimatedRef } from 'react-native-reanimated';
import { expect, onTestFinished, test, vi } from 'vitest';
import { positionAt } from '../../model/reservationCursor';
import type { TimelineItem } from '../../model/timeline/timelineItems';
import { DAY } from '../../testing/bookingFixtures';
import { type TimelineAdvance, useHoldToAdvance } from './useHoldToAdvance';
import { useScrub } from './useScrub';

// Keeps the rest of the library and replaces only scrollTo, as jsdom has no native list to scroll.
// The cursor still moves, because the hook calls `follow` itself after scrolling.
vi.mock('react-native-reanimated', async (original) => ({
  ...(await original<object>()),
  scrollTo: vi.fn(),
}));

const at = (time: string) => positionAt({ date: DAY, time });
/**
 * The offsets come to 0, 33.5 and 67.
 */
const markers = ['18:00', '18:15', '18:30'].map((time, index) => ({
  offset: index * 33.5,
  position: at(time),
}));

/**
 * Wires both hooks together as a timeline would. The cursor starts at 18:05, between two markers,
 * and the limit of 100 lies past the last one, so no step is cut short.
 */
function showTimeline() {
  const handle = createRef<TimelineAdvance>();
  const props = {
    scrubTime: makeMutable(at('18:05')),
    scrubVisibility: makeMutable(0),
    scrubTickSequence: makeMutable(0),
    onScrubTick: vi.fn(),
    onScrubEnd: vi.fn(),
  };
  const { result, unmount } = renderHook(() => {
    const list = useAnimatedRef<FlatList<TimelineItem>>();
    const scrub = useScrub(markers, props);
    useHoldToAdvance({ handle, list, scrub, limit: 100, enabled: true });
    return scrub;
  });
  onTestFinished(unmount);
  return { handle, props, scrub: result.current, unmount };
}

// From 18:05 the next marker is 18:15 at 33.5, rounded up to 34 so that the list reaches it; then
// comes 18:30 at 67. Setting the cursor back to 18:15 leaves the offset at 67, and the last step
// must still apply 18:30 there.
test('a step goes to the quarter hour after the cursor, wherever the list stands', async () => {
  const { handle, props } = showTimeline();
  // Clears earlier calls first, so the wait is for the end of this step.
  async function step() {
    props.onScrubEnd.mockClear();
    handle.current?.step();
    await vi.waitFor(() => expect(props.onScrubEnd).toHaveBeenCalledOnce());
    return props.onScrubEnd.mock.lastCall?.[0];
  }

  expect([await step(), await step()]).toEqual(['18:15', '18:30']);
  props.scrubTime.set(at('18:15'));
  expect(await step()).toBe('18:30');
});

// Offset 70 is past the 18:30 marker at 67. No momentum event or rest timer follows, so only the
// unmount can end the scrub.
test('a list that goes away in mid-fling still ends its scrub', async () => {
  const { props, scrub, unmount } = showTimeline();
  scrub.begin('coasting');
  scrub.follow(70);
  unmount();
  await vi.waitFor(() => expect(props.onScrubEnd).toHaveBeenCalledWith('18:30', DAY));
});
