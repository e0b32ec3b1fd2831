import { useStore } from '@/lib/useStore';
import { PosToastStack } from './PosToastStack';
import { noticeStore } from './showNotices';

/** The session's notices, for a modal or layer that covers the root's stack. */
export function SessionToastStack() {
  return <PosToastStack notices={useStore(noticeStore)} />;
}
