/*
 * Tests the printed report through its plain-text lines. The helper printed fills in a minimal
 * closeout report, runs it through zReportRows and reportLines, and joins the lines, so an
 * expectation can also cover neighbouring lines. The cases deal with missing or malformed figures,
 * the order of channels and the differences of an on-demand report.
 */
import { expect, test } from 'vitest';
import type { ReportSnapshot, SavedReport } from './savedReport';
import { reportLines, zReportRows } from './zReportRows';

/**
 * In June this instant is 22:00 in London, which is how the first case tells the default zone from
 * UTC.
 */
const AT = '2026-06-12T21:00:00Z';

/**
 * The figures are spread after as_of and can replace it. A snapshot passed in fields would be
 * overwritten.
 */
function printed(figures: Partial<ReportSnapshot>, fields: Partial<SavedReport> = {}): string {
  const report = {
    id: 'r1',
    business_date: '2026-06-12',
    generated_at: AT,
    source: 'closeout',
    is_test: false,
  };
  return reportLines(zReportRows({ ...report, ...fields, snapshot: { as_of: AT, ...figures } })).join('\n');
}

/**
 * The cash amount is typed unknown so that a test can pass a malformed one.
 */
const channelRow = (channel: string, order_type: string, cash_minor: unknown = 0) => ({
  channel,
  order_type,
  payment_count: 1,
  card_minor: 100,
  cash_minor,
});

test.each<[Partial<ReportSnapshot>, string]>([
  [{}, 'Saved: 12 Jun 2026, 22:00 BST'],
  [{ timezone: 'Nowhere/At all' }, 'Saved: 12 Jun 2026, 21:00 UTC'],
  [{ report_type: 'x' }, 'X-DAY REPORT'],
  [{}, 'Channel breakdown was not saved'],
  [{ channel_breakdown: [] }, 'No collected payments in this period.\n\nTotal Pending'],
  [{ gross_sales_minor: '5', card_refunds_minor: 250 }, 'Before refunds Pending\nRefunds Pending'],
  [{ card_refunds_minor: 250, cash_refunds_minor: 0 }, 'Refunds -£2.50 £0.00 -£2.50'],
  [
    { card_sales_minor: 900, card_food_minor: 600, card_surcharges_minor: 100 },
    'Tips & delivery £2.00 Pending Pending',
  ],
  [{ net_fees_minor: 10 }, 'NET % —'],
  [{ net_fee_percent: 2.5 }, 'NET % 2.5%'],
  [{ cash_difference_minor: 250 }, 'Difference (over) £2.50'],
])('a report of %j prints %j', (figures, text) => expect(printed(figures)).toContain(text));

test('channels print online first, each in its own order of types, without malformed rows', () => {
  const channel_breakdown = [
    channelRow('pos', 'catering'),
    channelRow('pos', 'dine_in', 50),
    channelRow('pos', 'to_go', '50'),
    channelRow('storefront', 'pickup'),
    channelRow('storefront', 'delivery'),
  ];
  // The greedy pattern drops the card and cash columns of each line and leaves the total. In store
  // is 200 by card plus 50 in cash, £2.50, because the to_go row with its string amount is left
  // out.
  expect(printed({ channel_breakdown }).replace(/ £.* £/g, ' £')).toContain(
    'Online £2.00\nDelivery £1.00\nPickup £1.00\n\nIn store £2.50\nDine in £1.50\ncatering £1.00\n',
  );
});

test('a report made on demand says so, and has no cash drawer', () => {
  const text = printed({}, { source: 'on_demand', is_test: true });
  // The s flag lets the dot cross line breaks, as the two texts stand on different lines.
  expect(text).toMatch(/TEST REPORT.*On demand - register stays open/s);
  expect(text).not.toContain('CASH DRAWER');
});
