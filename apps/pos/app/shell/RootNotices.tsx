import { useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { useUpdateNotice } from '@/settings/view/updates/useUpdates';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { noticeStore } from '@/ui/notices/showNotices';
import { dataUpdateNotices } from './data/dataUpdates';

/** The notices of every source in one stack. `showNotices` replaces only the first part of it. */
export function RootNotices() {
  const raised = useStore(noticeStore);
  const dataUpdates = useStore(dataUpdateNotices);
  const update = useUpdateNotice();
  const notices = useMemo(
    () => [...raised, ...dataUpdates, ...(update ? [update] : [])],
    [raised, dataUpdates, update],
  );
  return <PosToastStack notices={notices} />;
}
