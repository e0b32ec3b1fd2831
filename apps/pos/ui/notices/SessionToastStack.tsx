import { useStore } from '@/lib/useStore';
import { PosToastStack, type PosToastStackProps } from './PosToastStack';
import { noticeStore } from './showNotices';

/** The session's notices, for a modal or layer that covers the root's stack. */
export function SessionToastStack() {
  return <PosToastStack notices={useStore(noticeStore)} />;
}

/**
 * For a form that may be open for long: beside its own notices, the news that would have left before it is closed. They only
 * tell: a tap that led elsewhere would leave the form half-way.
 */
export function FormToastStack({ notices = [], topOffset }: Partial<PosToastStackProps>) {
  const news = useStore(noticeStore)
    .filter(({ background }) => background)
    .map(({ onPress, ...notice }) => notice);
  return <PosToastStack notices={[...notices, ...news]} topOffset={topOffset} />;
}
