import { loadTestMode } from '@/backend/testModeStore';
import type { NamedBill } from '@/payments/model/namedBill';
import type { ChargedTab } from '@/payments/model/pendingLinkPayment';
import type { Restaurant } from '@/session/model/account';
import type { StaffMember } from '@/session/model/register';
import { billAmounts, type TableBill } from '../../model/tableBill';
import type { SessionRef } from '../sessionParams';
import { assertTicketsSaved } from './assertTicketsSaved';
import { loadTableBill } from './tableBillApi';

export type PaidTable = SessionRef & { restaurant: Restaurant; staff: StaffMember; tableName: string };

/** A table's bill as staff saw it when they pressed "Pay". It is never read again, so nothing unseen is charged. */
export type TableCheckoutBill = PaidTable &
  TableBill & {
    /** Every tab of the bill, summed into one. */
    tab: ChargedTab;
    /** The mode of this device, and so of the payment. Tickets that have been sent off keep theirs. */
    isTest: boolean;
  };

export async function loadTableCheckout(table: PaidTable, signal: AbortSignal): Promise<TableCheckoutBill> {
  await assertTicketsSaved(table, signal);
  const [bill, isTest] = await Promise.all([
    loadTableBill(table, signal),
    loadTestMode(table.restaurantId, signal),
  ]);
  const [first, ...others] = bill.entries;
  if (!first) throw new Error('There are no unpaid tickets to pay.');
  if (others.some((entry) => (entry.isTest ?? isTest) !== (first.isTest ?? isTest)))
    throw new Error('Test and live tickets must be paid separately.');

  const tab: ChargedTab = {
    ...first.tab,
    ...billAmounts(bill.entries),
    displayName: table.tableName,
    deferredOrderId: others.length === 0 ? first.orderId : undefined,
  };
  return { ...table, ...bill, tab, isTest };
}

export const namedBillOf = ({ tableName, entries }: TableCheckoutBill): NamedBill => ({
  name: tableName,
  ticketIds: entries.map(({ tab }) => tab.id),
});
