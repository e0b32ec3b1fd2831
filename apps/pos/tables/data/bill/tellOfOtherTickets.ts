import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { isTableTicket } from '@/order/model/tab';
import { posTabTitle } from '@/order/model/tabTitles';
import type { ChargedTab } from '@/payments/model/pendingLinkPayment';
import { showNotices } from '@/ui/notices/showNotices';
import { billAmounts } from '../../model/tableBill';
import { getTicketSession } from '../tableSessionApi';
import { findTableBill } from './tableBillApi';

async function tell(restaurantId: string, tab: ChargedTab) {
  const session = isTableTicket(tab) && (await getTicketSession(restaurantId, tab.id));
  const bill = session && (await findTableBill({ restaurantId, sessionId: session.id }));
  const dueMinor = bill ? billAmounts(bill.entries).totalAmount : 0;
  if (!session || dueMinor === 0) return;
  const title = `${session.tableName} still owes ${formatMinorCurrency(dueMinor, tab.currency)}`;
  showNotices([
    { kind: 'info', background: true, title, message: `Only ${posTabTitle(tab)} has been paid.` },
  ]);
}

/** "Transaction completed" is true of one ticket alone, and its guests may be getting up. */
export const tellOfOtherTickets = (restaurantId: string, paid: ChargedTab): void =>
  void tell(restaurantId, paid).catch(() => undefined);
