import { useMemo } from 'react';
import { unreadableValueNotices } from '@/app/session/data/storedValues';
import { useStore } from '@/lib/useStore';
import { useUpdateNotice } from '@/settings/view/updates/useUpdates';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { noticeStore } from '@/ui/notices/showNotices';
import { dataUpdateNotices } from './data/dataUpdates';

/** The notices of every source in one stack. `showNotices` replaces only the first part of it. */
export function RootNotices() {
  const raised = useStore(noticeStore);
  const dataUpdates = useStore(dataUpdateNotices);
  const unreadable = useStore(unreadableValueNotices);
  const update = useUpdateNotice();
  const notices = useMemo(
    () => [...raised, ...unreadable, ...dataUpdates, ...(update ? [update] : [])],
    [raised, unreadable, dataUpdates, update],
  );
  return <PosToastStack notices={notices} />;
}
