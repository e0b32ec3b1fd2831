import { joined, type Unsubscribe } from '@/lib/listeners';
import { navigation, showScreen } from '@/session/data/navigation';
import { noticeStore, showNotices } from '@/ui/notices/showNotices';
import { syncErrorTexts } from '../../model/workspace/promptTexts';
import { subscribeSync, unreadRefusals } from './journalRegistry';

const ACTIONS = [{ label: 'Open reservations', onPress: () => showScreen('reservations') }];

function withdraw() {
  for (const notice of noticeStore.get()) if (notice.actions === ACTIONS) notice.onDismiss?.();
}

/**
 * A booking is saved at once and refused later, when staff may be on any screen. The reservations screen shows refusals
 * itself, and the others the latest that staff have yet to read of.
 */
export function watchReservationRefusals(restaurantId: string): Unsubscribe {
  let announced: string | undefined;

  function announce() {
    const isAway = navigation.get().screen !== 'reservations';
    const latest = isAway ? unreadRefusals(restaurantId).at(-1) : undefined;
    if (latest?.id === announced) return;
    announced = latest?.id;
    withdraw();
    if (!latest) return;
    const texts = syncErrorTexts(latest.error ?? '', latest.rows[0]?.guest_name ?? '');
    showNotices([{ kind: 'error', ...texts, lasting: true, actions: ACTIONS }]);
  }

  const subscriptions = [subscribeSync(restaurantId, announce), navigation.subscribe(announce), withdraw];
  announce();
  return joined(subscriptions);
}
