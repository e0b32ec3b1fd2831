import { useCallback, useLayoutEffect } from 'react';
import { cancelAnimation, Easing, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets';
import type { MainScreenId } from '@/session/model/mainScreens';
import { useStableCallback } from '@/ui/useStableCallback';
import { allNavigationItems } from './navigationItems';

const ENTRY_COUNT = allNavigationItems.length;
const SLIDE = { duration: 260, easing: Easing.out(Easing.cubic) };

function restingWeights(selected: number): number[] {
  'worklet';
  return Array.from({ length: ENTRY_COUNT }, (_, index) => (index === selected ? 1 : 0));
}

/**
 * The highlight moves on the UI thread from the moment of the tap, however busy the main thread is. Taps are
 * numbered, so that an overtaken one is dropped and an older screen change cannot undo a newer tap.
 */
export function useNavigationSelection(
  activeScreen: MainScreenId,
  onScreenChange: (id: MainScreenId) => void,
) {
  const activeIndex = allNavigationItems.findIndex(({ id }) => id === activeScreen);
  const weights = useSharedValue(restingWeights(activeIndex));
  const intent = useSharedValue({ index: activeIndex, request: 0, pending: false });

  const commitSelection = useStableCallback((index: number, request: number) => {
    const item = allNavigationItems[index];
    if (!item || intent.get().request !== request) return;
    // No change of screen will follow to end this tap's wait.
    if (index === activeIndex) {
      scheduleOnUI(() => {
        'worklet';
        if (intent.get().request === request) intent.set({ index, request, pending: false });
      });
    }
    onScreenChange(item.id);
  });

  const selectOnUI = useCallback(
    (index: number) => {
      'worklet';
      const previous = intent.get();
      const request = previous.request + 1;
      intent.set({ index, request, pending: true });
      if (index !== previous.index) weights.set(withTiming(restingWeights(index), SLIDE));
      scheduleOnRN(commitSelection, index, request);
    },
    [intent, weights, commitSelection],
  );

  useLayoutEffect(() => {
    scheduleOnUI(() => {
      'worklet';
      const current = intent.get();
      if (current.index === activeIndex) {
        intent.set({ ...current, pending: false });
      } else if (!current.pending) {
        intent.set({ ...current, index: activeIndex });
        weights.set(withTiming(restingWeights(activeIndex), SLIDE));
      }
    });
  }, [activeIndex, intent, weights]);

  useLayoutEffect(() => () => cancelAnimation(weights), [weights]);

  return { weights, selectOnUI };
}
