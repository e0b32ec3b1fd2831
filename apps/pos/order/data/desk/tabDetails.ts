import { getTicketSession, setTicketGuests } from '@/tables/data/tableSessionApi';
import { openTable } from '@/tabs/data/handOffs';
import { updateDeliveryDetails } from '@/tabs/data/posTabDrafts';
import type { DeliveryDetails } from '@/tabs/model/tabTypes';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { isDeskIdle } from './deskState';
import type { OrderDesk } from './orderDesk';

export async function editDelivery(desk: OrderDesk, details: DeliveryDetails): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || !isDeskIdle(state)) throw new Error('Wait for the tab to finish loading or saving.');
  await desk.whileBusy(async () => {
    desk.update({ error: '' });
    try {
      await desk.flushTabDraft();
      desk.takeInTab(await updateDeliveryDetails(tab.id, details));
    } catch (error) {
      // The form says so too, but a lock takes it away. Untold, the delivery would go to its old address.
      desk.update({ error: 'The new delivery details were not saved.' });
      throw error;
    }
  });
}

export async function changeGuestCount(desk: OrderDesk, guestCount: number): Promise<void> {
  const { order, lease, guestCountSaving } = desk.state.get();
  if (!order.tab || !lease.editable || guestCountSaving) return;
  desk.update({ guestCountSaving: true });
  try {
    await setTicketGuests(desk.till.restaurant.id, order.tab.id, guestCount);
    const { tab } = desk.state.get().order;
    if (tab?.id === order.tab.id) desk.changeOrder({ tab: { ...tab, guestCount } });
  } catch (error) {
    showFailure('Could not update PAX', error);
  } finally {
    desk.update({ guestCountSaving: false });
  }
}

/** Saves the current ticket, and shows its table on the floor plan. */
export async function openTicketTable(desk: OrderDesk): Promise<void> {
  const { order, openingTable } = desk.state.get();
  if (!order.tab || openingTable) return;
  desk.update({ openingTable: true });
  try {
    await desk.flushTabDraft({ skipUnchanged: true }).catch(() => undefined);
    const session = await getTicketSession(desk.till.restaurant.id, order.tab.id);
    if (!session) {
      return showNotices([
        { kind: 'info', title: 'No table session', message: 'Ticket has no active table.' },
      ]);
    }
    openTable({ tableId: session.tableId, roomId: session.roomId });
  } catch (error) {
    showFailure('Could not open tickets', error);
  } finally {
    desk.update({ openingTable: false });
  }
}
