import { useState } from 'react';
import { useStore } from '@/lib/useStore';
import { PosToastStack } from './PosToastStack';
import { noticeStore } from './showNotices';

/** The session's notices, for a modal or layer that covers the root's stack. What lasts from before it opened waits there. */
export function SessionToastStack() {
  const [earlier] = useState(noticeStore.get);
  const notices = useStore(noticeStore).filter((notice) => !notice.lasting || !earlier.includes(notice));
  return <PosToastStack notices={notices} />;
}
