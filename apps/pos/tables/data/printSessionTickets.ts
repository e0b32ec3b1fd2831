import { readWithDeadline } from '@/backend/readWithDeadline';
import { printDocument } from '@/printing/data/printDocuments';
import type { Restaurant } from '@/session/model/account';
import { sessionTicketDocument } from '../model/sessionTicketDocument';
import { assertTicketsSaved } from './bill/assertTicketsSaved';
import { loadSessionTickets } from './sessionTicketApi';
import { loadSessionNote } from './tableSessionApi';

/** Prints one ticket or, without an id, the whole tab, as the backend has it now. */
export async function printSessionTickets(
  restaurant: Restaurant,
  sessionId: string,
  tableName: string,
  ticketId?: string,
) {
  const session = { restaurantId: restaurant.id, sessionId };
  const [tickets, note] = await readWithDeadline(async (signal) => {
    await assertTicketsSaved(session, signal);
    return Promise.all([loadSessionTickets(session, signal), loadSessionNote(session, signal)]);
  });
  return printDocument(
    sessionTicketDocument({
      ...session,
      restaurantName: restaurant.name,
      restaurantCallsign: restaurant.friendlyId,
      tableName,
      note,
      tickets: ticketId ? tickets.filter(({ id }) => id === ticketId) : tickets,
      singleTicket: !!ticketId,
    }),
  );
}
