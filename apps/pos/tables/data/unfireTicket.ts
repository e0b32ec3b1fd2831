import { backendErrorCode } from '@/app/backend/rpc';
import { unfireSessionTicket } from './sessionTicketApi';
import type { SessionTickets } from './sessionTickets';

/** Takes a ticket back from the kitchen. It has not failed when only an answer was lost, its own or the list's. */
export async function unfireTicket(list: SessionTickets, orderId: string, staffId: string): Promise<void> {
  const failure = await unfireSessionTicket(list.session.restaurantId, orderId, staffId).then(
    () => null,
    (error: unknown) => error,
  );
  await list.reload();
  const isStillListed = list.store.get().tickets?.some(({ id }) => id === orderId) ?? true;
  if (failure && (backendErrorCode(failure) || isStillListed)) throw failure;
}
