import { sumBy } from '@/lib/collections';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';

export type BillEntry = {
  tab: Tab;
  draft: { items: TabDraftItem[]; note: string };
  /** The order that the tab has already become. */
  orderId?: string;
  isTest?: boolean;
};

/** What a table still owes: one entry for each unpaid tab. */
export type TableBill = {
  entries: BillEntry[];
  currency: string;
  note: string;
  /** Sent back with every change and with the payment, which are refused once the bill is another. */
  revision: number;
  serviceChargeConfigured: boolean;
  serviceChargeLabel: string;
};

export function billAmounts(entries: readonly BillEntry[]) {
  const tabs = entries.map(({ tab }) => tab);
  return {
    subtotalAmount: sumBy(tabs, (tab) => tab.subtotalAmount),
    discountAmount: sumBy(tabs, (tab) => tab.discountAmount),
    taxAmount: sumBy(tabs, (tab) => tab.taxAmount),
    serviceChargeAmount: sumBy(tabs, (tab) => tab.serviceChargeAmount),
    totalAmount: sumBy(tabs, (tab) => tab.totalAmount),
  };
}

/** The lines of every tab, under ids that cannot collide. */
export function billLines(entries: readonly BillEntry[]): TabDraftItem[] {
  return entries.flatMap(({ tab, draft }) =>
    draft.items.map((line) => ({ ...line, id: `${tab.id}:${line.id}` })),
  );
}
