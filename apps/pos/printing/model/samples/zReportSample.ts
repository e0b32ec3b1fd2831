/*
 * Builds a test print of the Z-report from made-up figures that agree with one another.
 * sampleFigures derives sales and food amounts from the channel takings and the extras,
 * zReportRows lays them out like any saved report, and banners above and below mark the print as a
 * test. The rows are finished before the text lines are made from them, so both carry the banners.
 */
import { sumBy } from '@/lib/collections';
import { wallClock } from '@/lib/zonedTime';
import type { PrintDocument } from '../documents/printDocument';
import { DEFAULT_REPORT_ZONE, type ReportSnapshot } from '../reports/savedReport';
import { reportLines, zReportRows } from '../reports/zReportRows';

function takings(
  channel: string,
  order_type: string,
  card_minor: number,
  cash_minor: number,
  payment_count: number,
) {
  return { channel, order_type, card_minor, cash_minor, payment_count };
}

/** They add up to £999,999.99, the widest amount that a report has room for. */
const CHANNELS = [
  takings('storefront', 'delivery', 20_000_000, 10_000_000, 140),
  takings('storefront', 'pickup', 10_000_000, 12_000_000, 120),
  takings('pos', 'dine_in', 8_000_000, 8_000_000, 80),
  takings('pos', 'to_go', 7_000_000, 6_000_000, 90),
  takings('pos', 'pickup', 6_000_000, 5_000_000, 70),
  takings('pos', 'delivery', 4_555_555, 3_444_444, 100),
];

/**
 * Also spread into the snapshot as they stand, so the names have to be the snapshot's own figure
 * names.
 */
const EXTRAS = {
  card_surcharges_minor: 12_000,
  cash_surcharges_minor: 5_000,
  card_tips_minor: 23_456,
  cash_tips_minor: 12_345,
  card_delivery_minor: 34_567,
  cash_delivery_minor: 23_456,
};
/**
 * Equals the gross fees of 50,000 less the surcharges of 12,000 and 5,000. A change to one of
 * these has to be carried over here.
 */
const NET_FEES = 33_000;

function sampleFigures(): Partial<ReportSnapshot> {
  const card = sumBy(CHANNELS, (row) => row.card_minor);
  const cash = sumBy(CHANNELS, (row) => row.cash_minor);
  // Food is what is left of sales without the extras: 55,555,555 - 12,000 - 23,456 - 34,567 =
  // 55,485,532 for cards. The lines of the payment breakdown therefore add up to the sales.
  const cardFood = card - EXTRAS.card_surcharges_minor - EXTRAS.card_tips_minor - EXTRAS.card_delivery_minor;
  const cashFood = cash - EXTRAS.cash_surcharges_minor - EXTRAS.cash_tips_minor - EXTRAS.cash_delivery_minor;
  // The payment counts are typed in and match the channels: 140 + 120 + 80 + 90 + 70 + 100 = 600 =
  // 350 + 250. The fee percentage is taken of the food sales and comes to about 0.03, which prints
  // as 0.0%.
  return {
    ...EXTRAS,
    channel_breakdown: CHANNELS,
    card_payment_count: 350,
    cash_payment_count: 250,
    card_sales_minor: card,
    cash_sales_minor: cash,
    gross_sales_minor: card + cash,
    card_food_minor: cardFood,
    cash_food_minor: cashFood,
    tips_minor: EXTRAS.card_tips_minor + EXTRAS.cash_tips_minor,
    delivery_minor: EXTRAS.card_delivery_minor + EXTRAS.cash_delivery_minor,
    card_refunds_minor: 12_345_678,
    cash_refunds_minor: 2_345_678,
    card_discounts_minor: 23_456,
    cash_discounts_minor: 12_345,
    gross_fees_minor: 50_000,
    net_fees_minor: NET_FEES,
    net_fee_percent: (NET_FEES * 100) / (cardFood + cashFood),
  };
}

const banner = (text: string) => ({ text, bold: true, center: true });

export function zReportSample(restaurantId: string, restaurantName: string): PrintDocument {
  const id = `z-report-layout-${Date.now()}`;
  const now = new Date().toISOString();
  // The source is not a closeout, so this sample has no cash drawer section. The business date is
  // today's date in the default report zone, the same zone in which the times print.
  const body = zReportRows({
    id,
    business_date: wallClock(now, DEFAULT_REPORT_ZONE).date,
    generated_at: now,
    source: 'on_demand',
    is_test: true,
    snapshot: {
      ...sampleFigures(),
      restaurant_name: restaurantName,
      register_name: 'All registers + online',
      currency: 'GBP',
      timezone: DEFAULT_REPORT_ZONE,
      as_of: now,
    },
  });
  const rows = [
    banner('Z-REPORT PRINT TEST'),
    banner('FICTIONAL AMOUNTS - NOT A SALES REPORT'),
    ...body,
    { rule: true },
    banner('END OF Z-REPORT PRINT TEST'),
  ];
  return {
    restaurantId,
    kind: 'receipt',
    fixedTextSize: 'small',
    reference: 'Z-report layout test',
    dedupKey: id,
    rows,
    lines: reportLines(rows),
  };
}
