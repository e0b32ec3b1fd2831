import { backendErrorCode } from '@/app/backend/rpc';
import { unfireSessionTicket } from './sessionTicketApi';
import type { SessionTickets } from './sessionTickets';

/** Takes a ticket back from the kitchen. It has not failed when only an answer was lost, its own or the list's. */
export async function unfireTicket(
  { session, store, reload }: SessionTickets,
  orderId: string,
  staffId: string,
): Promise<void> {
  const listed = () => store.get().tickets?.find(({ id }) => id === orderId);
  const failure = await unfireSessionTicket(session.restaurantId, orderId, staffId).then(
    () => null,
    (error: unknown) => error,
  );
  await reload();
  const isStillListed = !store.get().tickets || listed();
  if (failure && (backendErrorCode(failure) || isStillListed)) throw failure;
}
