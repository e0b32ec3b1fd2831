import { backendErrorCode } from '@/app/backend/rpc';
import { tellKitchen, waitOf } from '@/printing/data/tellKitchen';
import { ticketTitle } from '../model/sessionTicket';
import { unfireSessionTicket } from './sessionTicketApi';
import type { SessionTickets } from './sessionTickets';

/** Takes a ticket back from the kitchen. It has not failed when only an answer was lost, its own or the list's. */
export async function unfireTicket(
  { session, store, reload }: SessionTickets,
  tableName: string,
  orderId: string,
  staffId: string,
): Promise<void> {
  const listed = () => store.get().tickets?.find(({ id }) => id === orderId);
  const fired = listed();
  const { draft, failure } = await unfireSessionTicket(session.restaurantId, orderId, staffId).then(
    (tab) => ({ draft: tab, failure: null }),
    (error: unknown) => ({ draft: null, failure: error }),
  );
  await reload();
  const isStillListed = !store.get().tickets || listed();
  if (failure && (backendErrorCode(failure) || isStillListed)) throw failure;
  if (!fired || draft?.mayHaveTicket === false) return;
  const message = `${ticketTitle(fired, tableName)} is off the display, but still on paper. Say that it has to wait.`;
  const trouble = fired.pos_tab_id ? waitOf(fired.pos_tab_id) : undefined;
  void tellKitchen(session.restaurantId, message, { order: message, trouble });
}
