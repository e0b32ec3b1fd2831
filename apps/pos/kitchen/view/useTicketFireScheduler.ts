import { useEffect } from 'react';
import { startTicketFireScheduler } from '../data/fires/ticketFireScheduler';

export function useTicketFireScheduler(restaurantId: string | null): void {
  useEffect(() => (restaurantId ? startTicketFireScheduler(restaurantId) : undefined), [restaurantId]);
}
