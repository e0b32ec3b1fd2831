import { unfireSessionTicket } from './sessionTicketApi';
import type { SessionTickets } from './sessionTickets';

/** Takes a ticket back from the kitchen. */
export async function unfireTicket(
  { session, store, reload }: SessionTickets,
  orderId: string,
  staffId: string,
): Promise<void> {
  const failure = await unfireSessionTicket(session.restaurantId, orderId, staffId).then(
    () => null,
    (error: unknown) => error,
  );
  await reload();
  // Only the answer may have been lost.
  if (failure && store.get().tickets?.some(({ id }) => id === orderId)) throw failure;
}
