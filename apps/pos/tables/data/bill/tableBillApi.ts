import { callRpc } from '@/backend/rpc';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import { serviceChargeLabelOf } from '@/tabs/model/serviceCharge';
import { type TabRow, tabFromRow } from '@/tabs/model/tab';
import { tabDraftFrom } from '@/tabs/model/tabDraft';
import type { BillEntry, TableBill } from '../../model/tableBill';
import { type SessionRef, sessionParams } from '../sessionParams';

type TableCheckoutView = {
  entries: (Omit<BillEntry, 'tab'> & { tab: TabRow })[];
  currency: string;
  note: string | null;
  revision: number;
  serviceChargeConfigured: boolean;
  serviceChargeType: string;
  serviceChargeRate: number | string;
};

/** An empty note and a null discount remove them. */
export type BillChange =
  | { action: 'note'; value: string }
  | { action: 'discount'; value: ItemDiscount | null }
  | { action: 'service_charge'; value: boolean };

function billOf(answer: unknown): TableBill {
  const { serviceChargeType, serviceChargeRate, ...view } = answer as TableCheckoutView;
  const rate = Number(serviceChargeRate);
  const isPercentage = serviceChargeType === 'percentage' && Number.isFinite(rate) && rate > 0;
  return {
    ...view,
    entries: view.entries.map((entry) => ({
      ...entry,
      tab: tabFromRow(entry.tab),
      draft: tabDraftFrom(entry.draft),
    })),
    note: view.note ?? '',
    serviceChargeLabel: serviceChargeLabelOf(isPercentage ? { type: 'percentage', rate, amount: 0 } : null),
  };
}

export async function loadTableBill(session: SessionRef, signal?: AbortSignal): Promise<TableBill> {
  return billOf(await callRpc('get_pos_table_checkout', sessionParams(session), signal));
}

/**
 * In turn, like every change of a draft: the ticket that staff open next is read with this one in it, and not saved over
 * it. A note changes none.
 */
export function changeTableBill(session: SessionRef, staffId: string, revision: number, change: BillChange) {
  const params = {
    ...sessionParams(session),
    p_staff_id: staffId,
    p_revision: revision,
    p_action: change.action,
    p_value: change.value,
  };
  const send = async () => billOf(await callRpc('update_pos_table_summary', params));
  return change.action === 'note' ? send() : queueTabEditRequest(send);
}
