import { loadTestMode } from '@/app/backend/testModeStore';
import type { Restaurant } from '@/app/session/model/account';
import type { StaffMember } from '@/app/session/model/register';
import { isSameDraft } from '@/order/model/tabDraft';
import { posTabTitle } from '@/order/model/tabTitles';
import type { BillSource } from '@/payments/data/billWatch';
import { loadBillOutcome } from '@/payments/data/placedOrders';
import { billIdOf } from '@/payments/model/billId';
import type { BillProblem } from '@/payments/model/billProblem';
import type { ChargedTab } from '@/payments/model/pendingLinkPayment';
import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { findUnsavedDraft } from '@/tabs/data/unsavedDraft';
import { billAmounts, type TableBill } from '../../model/tableBill';
import type { SessionRef } from '../sessionParams';
import { loadSessionTickets } from '../sessionTicketApi';
import { findTableBill, loadTableBill } from './tableBillApi';

export type PaidTable = SessionRef & { restaurant: Restaurant; staff: StaffMember; tableName: string };

/** A table's bill as staff saw it when they pressed "Pay". It is never read again, so nothing unseen is charged. */
export type TableCheckoutBill = PaidTable &
  TableBill & {
    /** Every tab of the bill, summed into one. */
    tab: ChargedTab;
    isTest: boolean;
  };

/** The bill is made of what is stored. It leaves out an empty ticket, so the table's own list is asked. */
async function assertTicketsSaved(table: PaidTable, signal: AbortSignal) {
  const unsaved = await findUnsavedDraft();
  if (!unsaved) return;
  const { tab, draft } = unsaved;
  const ticket = (await loadSessionTickets(table, signal)).find((each) => each.pos_tab_id === tab.id);
  // A save whose answer was lost has arrived all the same.
  if (!ticket || isSameDraft(await getPosTabDraft(tab.id, signal), draft)) return;
  const title = posTabTitle(ticket.draftTab ?? tab);
  throw new Error(`${title} has changes that are not saved. Open it in Order taking, then press Pay again.`);
}

export async function loadTableCheckout(table: PaidTable, signal: AbortSignal): Promise<TableCheckoutBill> {
  await assertTicketsSaved(table, signal);
  const [bill, isDeviceInTest] = await Promise.all([
    loadTableBill(table, signal),
    loadTestMode(table.restaurantId, signal),
  ]);
  const [first, ...others] = bill.entries;
  if (!first) throw new Error('There are no unpaid tickets to pay.');
  const isTest = first.isTest ?? isDeviceInTest;
  if (others.some((entry) => (entry.isTest ?? isDeviceInTest) !== isTest))
    throw new Error('Test and live tickets must be paid separately.');

  const tab: ChargedTab = {
    ...first.tab,
    ...billAmounts(bill.entries),
    displayName: table.tableName,
    deferredOrderId: others.length === 0 ? first.orderId : undefined,
  };
  return { ...table, ...bill, tab, isTest };
}

const tabIdsOf = ({ entries }: TableBill) => entries.map(({ tab }) => tab.id);

export const namedBillOf = (bill: TableCheckoutBill) => ({
  id: billIdOf(tabIdsOf(bill)),
  name: bill.tableName,
});

export const loadOutcomeOf = (bill: TableCheckoutBill, signal: AbortSignal) =>
  loadBillOutcome(bill.restaurantId, tabIdsOf(bill), signal);

async function findProblem(bill: TableCheckoutBill, signal: AbortSignal): Promise<BillProblem | null> {
  if ((await findTableBill(bill, signal))?.revision === bill.revision) return null;
  const { isDue, paidOrders } = await loadOutcomeOf(bill, signal);
  // Perhaps at another table, where its guests have sat down since.
  if (isDue) return 'changed';
  return paidOrders.length > 0 ? 'paid' : 'gone';
}

export function tableBillSource(bill: TableCheckoutBill): BillSource {
  const filter = `table_session_id=eq.${bill.sessionId}`;
  const { id, name } = namedBillOf(bill);
  return {
    billId: id,
    billName: name,
    rows: [
      { table: 'orders', filter },
      { table: 'tabs', filter },
    ],
    findProblem: (signal) => findProblem(bill, signal),
  };
}
