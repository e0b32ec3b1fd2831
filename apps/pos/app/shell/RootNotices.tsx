import { useMemo } from 'react';
import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from '@/lib/useStore';
import { useAuth } from '@/session/view/useAuth';
import { useTestMode } from '@/session/view/useTestMode';
import { useUpdateNotice } from '@/settings/view/updates/useUpdates';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { noticeStore } from '@/ui/notices/showNotices';
import { usePosOffline } from '@/ui/usePosOffline';
import { dataUpdateNotices } from './data/dataUpdates';
import { gateScreenOf } from './model/gate';
import { freeBarSpace } from './model/navigationGeometry';
import { ALL_TABS } from './navigation/navigationItems';
import { stripHeight } from './PosTestModeBanner';

const ABOVE_BAR_EDGE = 10;
const BELOW_STRIP = 8;

/** The notices of every source in one stack. `showNotices` replaces only the first part of it. */
export function RootNotices() {
  const raised = useStore(noticeStore);
  const dataUpdates = useStore(dataUpdateNotices);
  const update = useUpdateNotice();
  const isAtWork = useAuth(gateScreenOf) === 'main';
  const testMode = useTestMode(useAuth((state) => state.selectedRestaurant?.id ?? ''));
  const hasStrip = usePosOffline() || testMode;
  const insets = useSafeAreaInsets();
  const windowWidth = useWindowDimensions().width;

  const notices = useMemo(
    // Over the PIN pad, the changes of a busy back office would cover its keys.
    () => [...raised, ...(isAtWork ? dataUpdates : []), ...(update ? [update] : [])],
    [raised, isAtWork, dataUpdates, update],
  );
  const dock = { ...freeBarSpace(ALL_TABS.metrics, windowWidth), bottom: insets.bottom + ABOVE_BAR_EDGE };
  return (
    <PosToastStack
      notices={notices}
      topOffset={isAtWork && hasStrip ? stripHeight(insets.top) + BELOW_STRIP : undefined}
      dock={isAtWork ? dock : undefined}
    />
  );
}
