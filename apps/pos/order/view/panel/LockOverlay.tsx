import { LockSimpleIcon } from 'phosphor-react-native/src/icons/LockSimple';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { useTheme } from '@/ui/theme/useTheme';
import { PanelMessage } from './PanelMessage';
import type { PanelLock } from './panelProps';

function wordsOf(lock: PanelLock, order: string) {
  switch (lock) {
    case 'anotherDevice':
      return {
        title: `${order} locked`,
        text: `Another station is currently\nworking on ${order}`,
        'aria-label': `${order} locked. Another station is currently working on ${order}.`,
      };
    case 'leaseLost':
      return {
        title: 'Editing paused',
        text: 'Your changes are kept on this screen.',
        'aria-label': 'Editing paused. Your changes are kept on this screen.',
      };
    case 'connecting':
      return {
        title: 'Connecting to this order',
        text: 'Reconnecting automatically.',
        'aria-label': 'Connecting to this order. You can still swipe between orders.',
      };
  }
}

/** Takes no touches, so that the pager beneath can still be swiped. */
export function LockOverlay({ lock, orderTitle }: { lock: PanelLock; orderTitle: string }) {
  const { colors } = useTheme();
  const icon =
    lock === 'connecting' ? (
      <TinySpinner size={36} color={colors.loadingIndicator} />
    ) : (
      <LockSimpleIcon size={40} weight="light" color={colors.iconColor} />
    );
  return (
    <PanelMessage accessible role="status" aria-live="polite" icon={icon} {...wordsOf(lock, orderTitle)} />
  );
}
