import { LockSimpleIcon } from 'phosphor-react-native/src/icons/LockSimple';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { useTheme } from '@/ui/theme/useTheme';
import { PanelMessage } from './PanelMessage';
import type { LeaseTrouble } from './panelProps';

function wordsOf(trouble: LeaseTrouble, order: string) {
  switch (trouble) {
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
export function LeaseOverlay({ trouble, orderTitle }: { trouble: LeaseTrouble; orderTitle: string }) {
  const { colors } = useTheme();
  const icon =
    trouble === 'connecting' ? (
      <TinySpinner size={36} color={colors.loadingIndicator} />
    ) : (
      <LockSimpleIcon size={40} weight="light" color={colors.iconColor} />
    );
  return (
    <PanelMessage accessible role="status" aria-live="polite" icon={icon} {...wordsOf(trouble, orderTitle)} />
  );
}
