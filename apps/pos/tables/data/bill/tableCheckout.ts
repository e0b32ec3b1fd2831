import { loadTestMode } from '@/app/backend/testModeStore';
import type { Restaurant } from '@/app/session/model/account';
import type { StaffMember } from '@/app/session/model/register';
import type { ChargedTab } from '@/payments/model/pendingLinkPayment';
import { billAmounts, type TableBill } from '../../model/tableBill';
import type { SessionRef } from '../sessionParams';
import { loadTableBill } from './tableBillApi';

export type PaidTable = SessionRef & { restaurant: Restaurant; staff: StaffMember; tableName: string };

/** A table's bill as staff saw it when they pressed "Pay". It is never read again, so nothing unseen is charged. */
export type TableCheckoutBill = PaidTable &
  TableBill & {
    /** Every tab of the bill, summed into one. */
    tab: ChargedTab;
    isTest: boolean;
  };

export async function loadTableCheckout(table: PaidTable, signal: AbortSignal): Promise<TableCheckoutBill> {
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
