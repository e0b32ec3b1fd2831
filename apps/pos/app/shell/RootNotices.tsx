import { useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { noticeStore } from '@/ui/notices/showNotices';
import { dataUpdateNotices } from './data/dataUpdates';

/** The notices of every source in one stack. `showNotices` replaces only the first part of it. */
export function RootNotices() {
  const raised = useStore(noticeStore);
  const dataUpdates = useStore(dataUpdateNotices);
  const notices = useMemo(() => [...raised, ...dataUpdates], [raised, dataUpdates]);
  return <PosToastStack notices={notices} />;
}
