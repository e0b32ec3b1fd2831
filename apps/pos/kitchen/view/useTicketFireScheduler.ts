import { useEffect, useState } from 'react';
import type { NoticeMemory } from '../data/fires/schedulerNotices';
import { startTicketFireScheduler } from '../data/fires/ticketFireScheduler';

export function useTicketFireScheduler(restaurantId: string | null): void {
  const [memory] = useState<NoticeMemory>(() => new Map());
  useEffect(
    () => (restaurantId ? startTicketFireScheduler(restaurantId, memory) : undefined),
    [restaurantId, memory],
  );
}
