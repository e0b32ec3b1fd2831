/*
 * Shows how long a ticket has left beside the time it is due. A ticking clock drives the
 * countdown, while the due label is kept between ticks and rebuilt only when its inputs or the day
 * change. Tickets that are ready stop the clock.
 */
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { backendNow } from '@/lib/backendTime';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { Text } from '@/ui/Text';
import { isScheduledDelivery } from '../../model/kitchenFilters';
import type { KitchenOrder } from '../../model/kitchenOrders';
import { prepByLabel, prepCountdown, prepDeadline } from '../../model/prepTimes';
import { ticketSizes } from './ticketLook';

const DAY_MS = 86_400_000;

interface TicketClockProps {
  order: KitchenOrder;
  color: string;
  timezone: string;
  fading: boolean;
  /** The order has yet to be accepted. */
  pending: boolean;
  focused: boolean;
}

/** The time, each second until the deadline, while the screen is on view. */
function useNowUntil(deadline: number | null): number {
  const [now, setNow] = useState(backendNow);
  useVisibleEffect(() => {
    // Refreshes at once, because the stored time may be stale after the screen was hidden or the
    // deadline changed. With no deadline, or one already past, that single reading is enough and
    // no timer starts.
    setNow(backendNow());
    if (deadline === null || deadline <= backendNow()) return;
    const timer = setInterval(() => {
      // The time is stored before the check, so the last tick leaves a value at or beyond the
      // deadline.
      setNow(backendNow());
      if (backendNow() >= deadline) clearInterval(timer);
    }, 1000);
    return () => clearInterval(timer);
  }, [deadline]);
  return now;
}

export function TicketClock({ order, color, timezone, fading, pending, focused }: TicketClockProps) {
  const deadline = prepDeadline(order);
  const isReady = order.completed || fading;
  const now = useNowUntil(isReady ? null : deadline);
  // Turns a value that changes each second into one that changes once in 86,400,000 ms, counted in
  // UTC. As a dependency it lets the label follow the date without being rebuilt on each tick.
  const day = Math.floor(now / DAY_MS);
  const prefix = isScheduledDelivery(order) ? 'Delivery by' : 'Prep by';

  // biome-ignore lint/correctness/useExhaustiveDependencies: the label gains its date when the day changes
  const label = useMemo(
    () =>
      deadline !== null && prepByLabel(deadline, backendNow(), timezone, Date.parse(order.placedAt), prefix),
    [deadline, timezone, order.placedAt, prefix, day],
  );

  const size = ticketSizes(focused).clock;
  // Without a deadline the countdown gets the same time twice, so it shows no time left, and the
  // label is false, which brings up one of the two fallback texts.
  return (
    <View style={styles.row}>
      <Text role="timer" size={size} weight="semibold" color={color} style={styles.digits}>
        {isReady ? 'Ready' : prepCountdown(deadline ?? now, now)}
      </Text>
      <Text size={size} color={color}>
        {label || (pending ? 'Awaiting acceptance' : 'Prep time not set')}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 8 },
  digits: { fontVariant: ['tabular-nums'] },
});
