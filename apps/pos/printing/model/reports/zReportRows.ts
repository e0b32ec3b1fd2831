/*
 * Lays out a saved X or Z report as receipt rows, section by section: head, payment summary,
 * channels, payment breakdown, discounts, fees and, for a closeout, the cash drawer. Section
 * helpers read the snapshot through figure and splitOf and format with figureText, so a missing
 * amount prints as "Pending" and does not stop the report. Rows with amounts are table rows of
 * card, cash and total; those with a right text are single figures. reportLines flattens the
 * finished rows to text.
 */
import { type ReceiptRow, rowsIf } from '../receipt/receiptRow';
import { reportChannels } from './reportChannels';
import {
  differenceLabel,
  type Figure,
  figure,
  figureText,
  hasTipsSplit,
  minus,
  negated,
  paymentLines,
  type Split,
  splitOf,
  totalOf,
  zReportFeeRows,
} from './reportFigures';
import {
  isCloseout,
  type ReportSnapshot,
  reportTimestamp,
  reportTitle,
  type SavedReport,
} from './savedReport';

/**
 * Its empty text becomes an empty line in reportLines and so sets the channels apart in both
 * forms.
 */
const BLANK: ReceiptRow = { text: '' };
const TABLE_HEADER: ReceiptRow = { text: '', amounts: ['Card', 'Cash', 'Total'], bold: true };

const heading = (text: string): ReceiptRow[] => [{ rule: true }, { text, bold: true }];

function amountRow(snapshot: ReportSnapshot, text: string, value: Figure, bold = false): ReceiptRow {
  return { text, right: figureText(value, snapshot), bold };
}

/**
 * The total is derived here from the line's two sides, so it reads "Pending" as soon as one of
 * them is missing.
 */
function tableRow(snapshot: ReportSnapshot, line: Split & { label: string }, bold = false): ReceiptRow {
  const cell = (value: Figure) => figureText(value, snapshot);
  return { text: line.label, amounts: [cell(line.card), cell(line.cash), cell(totalOf(line))], bold };
}

function headRows(report: SavedReport): ReceiptRow[] {
  // The default covers an absent name only. A missing register name stays undefined and leaves the
  // Scope row without a right part.
  const { restaurant_name = '', register_name, period_start, as_of, timezone } = report.snapshot;
  const timeRow = (label: string, instant: string) => ({
    text: `${label}: ${reportTimestamp(instant, timezone)}`,
  });
  const titles = [
    restaurant_name,
    reportTitle(report).toUpperCase(),
    report.is_test ? '*** TEST REPORT ***' : 'LIVE REPORT',
  ];
  // The From row appears only for a period_start that is a string; null or an absent value leaves
  // it out. All times use the snapshot's zone, or the default one if it has none.
  return [
    ...titles.map((text) => ({ text, center: true, bold: true })),
    { text: 'Business date', right: report.business_date },
    { text: 'Scope', right: register_name },
    { text: isCloseout(report) ? 'POS closeout' : 'On demand - register stays open' },
    timeRow('Saved', report.generated_at),
    ...(typeof period_start === 'string' ? [timeRow('From', period_start)] : []),
    timeRow('Payments through', as_of),
  ];
}

function summaryRows(snapshot: ReportSnapshot): ReceiptRow[] {
  const gross = figure(snapshot, 'gross_sales_minor');
  // Needs both the card and the cash refunds. With only one saved, the refunds and the amount
  // after them are pending, while the gross amount still prints.
  const refunds = totalOf(splitOf(snapshot, 'refunds'));
  return [
    ...heading('PAYMENT SUMMARY'),
    amountRow(snapshot, 'Before refunds', gross),
    amountRow(snapshot, 'Refunds', negated(refunds)),
    amountRow(snapshot, 'After refunds', minus(gross, refunds), true),
  ];
}

function channelRows(snapshot: ReportSnapshot): ReceiptRow[] {
  // A breakdown that was not saved differs from an empty one: the first gets this sentence and no
  // table, the second a table with a note and the total.
  if (!Array.isArray(snapshot.channel_breakdown)) {
    return [{ text: 'Channel breakdown was not saved with this report. Original saved totals follow.' }];
  }
  const channels = reportChannels(snapshot.channel_breakdown);
  // The closing total comes from the saved card and cash sales, not from adding up the channels
  // above, so it holds even where malformed channel rows were dropped.
  return [
    TABLE_HEADER,
    ...rowsIf(channels.length === 0, { text: 'No collected payments in this period.' }),
    ...channels.flatMap((channel) => [
      BLANK,
      tableRow(snapshot, channel, true),
      ...channel.types.map((type) => tableRow(snapshot, type)),
    ]),
    BLANK,
    tableRow(snapshot, { label: 'Total', ...splitOf(snapshot, 'sales') }, true),
  ];
}

function paymentRows(snapshot: ReportSnapshot): ReceiptRow[] {
  // The fallback applies to null alone, so a count of 0 prints as 0 and a missing count as a dash.
  const cards = figure(snapshot, 'card_payment_count') ?? '-';
  const cash = figure(snapshot, 'cash_payment_count') ?? '-';
  // The separate totals of tips and delivery are added only when the table had to merge the two
  // into one line.
  return [
    ...heading('PAYMENT BREAKDOWN'),
    { text: `Card payments (${cards}) / Cash payments (${cash})` },
    TABLE_HEADER,
    ...paymentLines(snapshot).map((line) => tableRow(snapshot, line, line.bold)),
    { text: 'Sales exclude surcharges, tips and delivery. Discounts already deducted.' },
    ...rowsIf(
      !hasTipsSplit(snapshot),
      amountRow(snapshot, 'Total tips', figure(snapshot, 'tips_minor')),
      amountRow(snapshot, 'Total delivery', figure(snapshot, 'delivery_minor')),
    ),
  ];
}

function discountRows(snapshot: ReportSnapshot): ReceiptRow[] {
  const discounts = splitOf(snapshot, 'discounts');
  return [
    ...heading('DISCOUNTS'),
    amountRow(snapshot, 'Card discounts', discounts.card),
    amountRow(snapshot, 'Cash discounts', discounts.cash),
    amountRow(snapshot, 'Total discounts', totalOf(discounts), true),
    { text: 'Already deducted from sales above.' },
  ];
}

function drawerRows(snapshot: ReportSnapshot): ReceiptRow[] {
  // The saved difference is printed as it is, not recomputed from expected and counted cash. Its
  // sign also picks the label: 250 is over, -250 short.
  const difference = figure(snapshot, 'cash_difference_minor');
  return [
    ...heading('CASH DRAWER'),
    amountRow(snapshot, 'Opening float', figure(snapshot, 'opening_float_minor')),
    amountRow(snapshot, 'Cash added', figure(snapshot, 'cash_added_minor')),
    amountRow(snapshot, 'Cash removed', negated(figure(snapshot, 'cash_removed_minor'))),
    amountRow(snapshot, 'Expected cash', figure(snapshot, 'expected_cash_minor'), true),
    amountRow(snapshot, 'Counted cash', figure(snapshot, 'actual_cash_minor'), true),
    amountRow(snapshot, differenceLabel(difference), difference, true),
  ];
}

/** An X or Z report as it prints. */
export function zReportRows(report: SavedReport): ReceiptRow[] {
  const { snapshot } = report;
  // The rows print in this order. Indented fee labels get two leading spaces in the text itself,
  // which carries the indent into the plain-text lines as well. The arguments of rowsIf are
  // evaluated first, so drawerRows also runs for reports that print no drawer and must cope with
  // missing figures.
  return [
    ...headRows(report),
    ...summaryRows(snapshot),
    ...heading('SALES BREAKDOWN'),
    { text: 'Includes surcharges, tips and delivery. Before refunds.' },
    ...channelRows(snapshot),
    ...paymentRows(snapshot),
    ...discountRows(snapshot),
    ...heading('Fees Breakdown'),
    ...zReportFeeRows(report).map(({ label, value, bold, indent }) => ({
      text: indent ? `  ${label}` : label,
      right: value,
      bold,
    })),
    ...rowsIf(isCloseout(report), ...drawerRows(snapshot)),
    { rule: true },
    { text: 'Refunds shown apply to the payments included in this saved report.' },
    { text: `Report ID: ${report.id}`, size: 18 },
  ];
}

/** The plain-text form of a report's rows. */
export function reportLines(rows: ReceiptRow[]): string[] {
  // Empty parts are dropped before joining, so a refund row reads "Refunds -£2.50 £0.00 -£2.50". A
  // rule or blank row has no parts left and becomes an empty line, keeping one line per row.
  return rows.map(({ text, amounts = [], right }) => [text, ...amounts, right].filter(Boolean).join(' '));
}
