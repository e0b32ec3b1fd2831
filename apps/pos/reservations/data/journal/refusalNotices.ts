import { navigation, showScreen } from '@/app/session/data/navigation';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { noticeStore, showNotices } from '@/ui/notices/showNotices';
import { syncErrorTexts } from '../../model/workspace/promptTexts';
import { syncStatus, unreadRefusals } from './journalRegistry';

const ACTIONS = [{ label: 'Open reservations', onPress: () => showScreen('reservations') }];

function withdraw() {
  for (const notice of noticeStore.get()) if (notice.actions === ACTIONS) notice.onDismiss?.();
}

function othersText(count: number) {
  if (count === 0) return '';
  return count === 1 ? ' One more change was refused too.' : ` ${count} more changes were refused too.`;
}

/**
 * A booking is saved at once and refused later, when staff may be on any screen. Each refusal is announced once, away
 * from the reservations screen, which shows them itself. After an outage there may be many, so they share one notice.
 */
export function watchReservationRefusals(restaurantId: string): Unsubscribe {
  let announced: string[] = [];

  function announce() {
    const refused = unreadRefusals(restaurantId);
    announced = announced.filter((id) => refused.some((each) => each.id === id));
    if (refused.length === 0 || navigation.get().screen === 'reservations') return withdraw();
    const latest = refused.findLast(({ id }) => !announced.includes(id));
    announced = refused.map(({ id }) => id);
    if (!latest) return;
    withdraw();
    const { title, message } = syncErrorTexts(latest.error ?? '', latest.rows[0]?.guest_name ?? '');
    showNotices([
      {
        kind: 'error',
        title,
        message: message + othersText(refused.length - 1),
        lasting: true,
        actions: ACTIONS,
      },
    ]);
  }

  const subscriptions = [
    syncStatus(restaurantId).subscribe(announce),
    navigation.subscribe(announce),
    withdraw,
  ];
  announce();
  return joined(subscriptions);
}
