import { useRef } from 'react';
import { errorMessage } from '@/lib/errors';
import { randomUuid } from '@/platform/ids';
import { jobStatus } from '@/printing/model/jobs/jobStatus';
import { isDelivered } from '@/printing/model/jobs/printJob';
import { navigation } from '@/session/data/navigation';
import { isFloorScreen } from '@/session/model/mainScreens';
import { useTill } from '@/session/view/useTill';
import { openDraft } from '@/tabs/data/handOffs';
import type { VoidReason } from '@/tabs/model/tab';
import { showFailure, showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { useActionOn, useBusyAction } from '@/ui/useBusyAction';
import { printSessionTickets } from '../../data/printSessionTickets';
import { openSessionTicket } from '../../data/sessionTicketApi';
import type { SessionTickets } from '../../data/sessionTickets';
import { clearQrTableSession } from '../../data/tableSessionApi';
import { unfireTicket } from '../../data/unfireTicket';
import { VOID_FAILED, voidTickets } from '../../data/voidTickets';

/** In place of a ticket's id: the action is on the whole tab. */
export const WHOLE_TAB = 'all';

/** Everything that staff do to a seated table's tickets, short of paying and moving them. */
export function useTicketActions(
  list: SessionTickets,
  { tableName, onEnded }: { tableName: string; onEnded(): void },
) {
  const { restaurant, register, staff } = useTill();
  const { session } = list;
  const opening = useBusyAction();
  const ending = useBusyAction();
  /** Held through failures, so that pressing again cannot open a second ticket. */
  const requestId = useRef<string>(null);

  async function createTicket() {
    list.setError('');
    requestId.current ??= randomUuid();
    const request = { registerId: register.id, staffId: staff.id, requestId: requestId.current };
    const ticket = await openSessionTicket(session, request);
    requestId.current = null;
    // Staff who have gone to another screen find it among the table's tickets.
    if (isFloorScreen(navigation.get().screen)) openDraft(ticket);
  }

  async function unfire(orderId: string) {
    await unfireTicket(list, orderId, staff.id);
    showNotices([{ kind: 'success', title: 'Ticket unfired', message: 'Ticket returned to drafts.' }]);
  }

  async function printTickets(target: string) {
    const ticketId = target === WHOLE_TAB ? undefined : target;
    const job = await printSessionTickets(restaurant, session.sessionId, tableName, ticketId);
    const notice = { title: 'Print ticket', message: jobStatus(job) };
    showNotices([
      isDelivered(job) ? { ...notice, kind: 'success' } : { ...notice, kind: 'error', size: 'large' },
    ]);
  }

  async function clearTable() {
    await clearQrTableSession(session, staff.id);
    onEnded();
    showNotices([{ kind: 'success', title: 'Table cleared', message: 'Ready for new guests.' }]);
  }

  async function voidSession(reason: VoidReason) {
    await voidTickets(list, staff.id, reason);
    onEnded();
  }

  return {
    creating: opening.busy,
    ending: ending.busy,
    unfire: useActionOn(unfire, (error) => showFailure('Could not unfire ticket', error)),
    print: useActionOn(printTickets, (error) => showLargeFailure('Could not print', error)),
    createTicket: () =>
      opening.run(createTicket, (error) => list.setError(errorMessage(error, 'Could not open ticket.'))),
    clearTable: () => ending.run(clearTable, (error) => showLargeFailure('Could not clear table', error)),
    voidSession: (reason: VoidReason) =>
      ending.run(
        () => voidSession(reason),
        (error) => showLargeFailure(VOID_FAILED, error),
      ),
  };
}

export type TicketActions = ReturnType<typeof useTicketActions>;
