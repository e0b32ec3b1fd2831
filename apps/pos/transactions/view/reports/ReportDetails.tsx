/*
 * Lays out a saved report on screen: a header note, the totals before and after refunds, the
 * breakdowns, the discounts, the fees and, for a closeout, the cash drawer. Figures are read from
 * the report's snapshot and pass through `money` as text into the rows. Apart from simple sums and
 * sign changes nothing is calculated here, so the screen repeats what was saved.
 */
import { StyleSheet, View } from 'react-native';
import {
  type Figure,
  figure,
  figureText,
  minus,
  negated,
  splitOf,
  totalOf,
  zReportFeeRows,
} from '@/printing/model/reports/reportFigures';
import {
  isCloseout,
  reportSourceName,
  reportTimestamp,
  type SavedReport,
} from '@/printing/model/reports/savedReport';
import { PaymentBreakdown, SalesBreakdown } from './reportBreakdowns';
import { AmountRow, Note, ReportSection } from './reportRows';

/**
 * Builds up to four lines. Parts that are absent are falsy and get filtered out, both within the
 * first line and among the lines, so no stray separator or blank line is left: without a register
 * name, a report that is no test starts with its source alone.
 */
function headerText(report: SavedReport): string {
  const { register_name, period_start, as_of, timezone } = report.snapshot;
  const lines = [
    [reportSourceName(report), register_name, report.is_test && 'Test report'].filter(Boolean).join(' · '),
    `Saved ${reportTimestamp(report.generated_at, timezone)}`,
    typeof period_start === 'string' && `From ${reportTimestamp(period_start, timezone)}`,
    `Payments through ${reportTimestamp(as_of, timezone)}`,
  ];
  return lines.filter(Boolean).join('\n');
}

export function ReportDetails({ report }: { report: SavedReport }) {
  const { snapshot } = report;
  // The snapshot goes along with each amount, as the formatting depends on it.
  const money = (amount: Figure) => figureText(amount, snapshot);
  const gross = figure(snapshot, 'gross_sales_minor');
  // Card and cash refunds together. With a gross of 10000 and refunds of 1500, the three rows
  // stand for 10000, -1500 and 8500.
  const refunds = totalOf(splitOf(snapshot, 'refunds'));
  // For display alone. These are already taken off the sales, so subtracting them from the totals
  // above would count them twice.
  const discounts = splitOf(snapshot, 'discounts');
  // Expected cash, counted cash and their difference are three saved figures. The difference is
  // not worked out from the two rows before it. Fee rows are spread into `AmountRow` and keyed by
  // label, so their labels must differ.
  return (
    <View style={styles.report}>
      <Note>{headerText(report)}</Note>
      <View>
        <AmountRow label="Payments before refunds" value={money(gross)} />
        <AmountRow label="Refunds" value={money(negated(refunds))} />
        <AmountRow label="Payments after refunds" value={money(minus(gross, refunds))} bold />
      </View>
      <SalesBreakdown snapshot={snapshot} />
      <PaymentBreakdown snapshot={snapshot} />
      <ReportSection title="Discounts">
        <AmountRow label="Card discounts" value={money(discounts.card)} />
        <AmountRow label="Cash discounts" value={money(discounts.cash)} />
        <AmountRow label="Total discounts" value={money(totalOf(discounts))} bold />
        <Note>Already deducted from sales above.</Note>
      </ReportSection>
      <ReportSection title="Fees Breakdown">
        {zReportFeeRows(report).map((row) => (
          <AmountRow key={row.label} {...row} />
        ))}
      </ReportSection>
      {isCloseout(report) && (
        <ReportSection title="Cash drawer">
          <AmountRow label="Opening float" value={money(figure(snapshot, 'opening_float_minor'))} />
          <AmountRow label="Cash added" value={money(figure(snapshot, 'cash_added_minor'))} />
          <AmountRow label="Cash removed" value={money(negated(figure(snapshot, 'cash_removed_minor')))} />
          <AmountRow label="Expected cash" value={money(figure(snapshot, 'expected_cash_minor'))} bold />
          <AmountRow label="Counted cash" value={money(figure(snapshot, 'actual_cash_minor'))} bold />
          <AmountRow label="Difference" value={money(figure(snapshot, 'cash_difference_minor'))} bold />
        </ReportSection>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ report: { gap: 18 } });
