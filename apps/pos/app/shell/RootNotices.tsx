import { useMemo } from 'react';
import { useAuth } from '@/app/session/view/useAuth';
import { useStore } from '@/lib/useStore';
import { useUpdateNotice } from '@/settings/view/updates/useUpdates';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { noticeStore } from '@/ui/notices/showNotices';
import { dataUpdateNotices } from './data/dataUpdates';
import { type GateScreen, gateScreenOf } from './model/gate';

const TITLED_AT_TOP: GateScreen[] = ['staff-pin', 'control-sum'];
/** A small notice, 62 high, ends above their title. */
const ABOVE_TITLE = 8;

/** The notices of every source in one stack. `showNotices` replaces only the first part of it. */
export function RootNotices() {
  const raised = useStore(noticeStore);
  const dataUpdates = useStore(dataUpdateNotices);
  const update = useUpdateNotice();
  const sparesTitle = useAuth((state) => TITLED_AT_TOP.includes(gateScreenOf(state)));
  const notices = useMemo(
    () => [...raised, ...dataUpdates, ...(update ? [update] : [])],
    [raised, dataUpdates, update],
  );
  return (
    <PosToastStack
      notices={notices}
      sparesTitle={sparesTitle}
      topOffset={sparesTitle ? ABOVE_TITLE : undefined}
    />
  );
}
