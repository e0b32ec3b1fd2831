import { useMemo } from 'react';
import { selectedLocationId } from '@/app/session/model/authState';
import { useAuth } from '@/app/session/view/useAuth';
import { useStore } from '@/lib/useStore';
import { useUpdateNotice } from '@/settings/view/updates/useUpdates';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { noticeStore } from '@/ui/notices/showNotices';
import { dataUpdateNotices } from './data/dataUpdates';
import { type GateScreen, gateScreenOf } from './model/gate';
import { STRIP_HEIGHT, useStripState } from './PosTestModeBanner';

const TITLED_AT_TOP: GateScreen[] = ['staff-pin', 'control-sum'];
/** To what the screen has at its top. A small notice, 62 high, ends above a title. */
const GAP = 8;

/** The notices of every source in one stack. `showNotices` replaces only the first part of it. */
export function RootNotices() {
  const raised = useStore(noticeStore);
  const dataUpdates = useStore(dataUpdateNotices);
  const update = useUpdateNotice();
  const screen = useAuth(gateScreenOf);
  const strip = useStripState(useAuth(selectedLocationId) ?? '');
  const sparesTitle = TITLED_AT_TOP.includes(screen);
  const topOffset = screen === 'main' && strip.isShown ? STRIP_HEIGHT + GAP : undefined;
  const notices = useMemo(
    () => [...raised, ...dataUpdates, ...(update ? [update] : [])],
    [raised, dataUpdates, update],
  );
  return (
    <PosToastStack notices={notices} sparesTitle={sparesTitle} topOffset={sparesTitle ? GAP : topOffset} />
  );
}
