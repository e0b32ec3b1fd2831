import { sumBy } from '@/lib/collections';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { OrderPrintItem } from '@/printing/model/documents/printDocument';
import type { ReceiptRow } from '@/printing/model/receipt/receiptRow';
import { lineSummaryRows } from '@/tabs/model/lineSummaryRows';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';

type ChargeDetail = { text: string; level?: number; amount?: string };

/** A line of the bill, ready to draw. */
export type ChargeLine = {
  title: string;
  expedited: boolean;
  amount: string;
  /** What it cost before its discount, when it has one. */
  fullAmount?: string;
  details: ChargeDetail[];
};

const titleOf = ({ quantity, title }: { quantity: number; title: string }) =>
  quantity > 1 ? `${quantity}x ${title}` : title;

export function chargeLineOfDraft(item: TabDraftItem, currency: string): ChargeLine {
  const money = (amountMinor: number) => formatMinorCurrency(amountMinor, currency);
  const discountMinor = item.discount?.amountMinor ?? 0;
  const details = lineSummaryRows(item).map(
    ({ text, level, priceMinor }): ChargeDetail => ({
      text,
      level,
      amount: priceMinor > 0 ? money(priceMinor) : undefined,
    }),
  );
  if (item.note) details.push({ text: `Note: ${item.note}` });
  if (discountMinor > 0) details.push({ text: 'Discount', amount: `−${money(discountMinor)}` });
  return {
    title: titleOf(item),
    expedited: item.expedited ?? false,
    amount: money(item.totalMinor),
    fullAmount: discountMinor > 0 ? money(item.unitPriceMinor * item.quantity) : undefined,
    details,
  };
}

/** For an order that was placed online, and so has no draft. */
export function chargeLineOfSnapshot(item: OrderPrintItem, currency: string): ChargeLine {
  const rows: ReceiptRow[] =
    item.customerDetailRows ?? item.detailRows ?? item.details.map((text) => ({ text }));
  return {
    title: titleOf(item),
    expedited: item.expedited,
    amount: formatMinorCurrency(item.total, currency),
    details: rows.map(({ text = '', depth = 1, right }) => ({
      text,
      level: Math.max(0, depth - 1),
      amount: right,
    })),
  };
}

/** A stored tab's figures as the order screen and the receipt give them: every discount, and what is left after them. */
export function discountedFigures(
  tab: Pick<Tab, 'subtotalAmount' | 'discountAmount'>,
  items: readonly TabDraftItem[],
) {
  return {
    subtotalAmountMinor: tab.subtotalAmount - tab.discountAmount,
    discountAmountMinor: tab.discountAmount + sumBy(items, (item) => item.discount?.amountMinor ?? 0),
  };
}
