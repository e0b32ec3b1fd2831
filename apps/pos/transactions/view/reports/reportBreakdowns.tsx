/*
 * Draws the two tables of a report that split money into card, cash and total: one by order
 * source, the other by kind of payment. Both take their lines from helpers that read the snapshot
 * and hand them to `SplitRow`. Snapshots may lack newer fields, so each table has a fallback for
 * that case.
 */
import { reportChannels } from '@/printing/model/reports/reportChannels';
import {
  figure,
  figureText,
  hasTipsSplit,
  paymentLines,
  splitOf,
} from '@/printing/model/reports/reportFigures';
import type { ReportSnapshot } from '@/printing/model/reports/savedReport';
import { NO_VALUE } from '../../model/transactionText';
import { AmountRow, ColumnHeadings, Note, ReportSection, SplitRow } from './reportRows';

interface OfSnapshot {
  snapshot: ReportSnapshot;
}

/**
 * Flattens the channels into one list: a channel with two types gives three lines, first the bold
 * channel and then its two indented types. The total comes from the snapshot's `sales` split, not
 * from adding up the lines, so it is shown even when there are none.
 */
function ChannelTable({ snapshot }: OfSnapshot) {
  if (!Array.isArray(snapshot.channel_breakdown))
    return <Note>This saved report predates the channel breakdown.</Note>;
  // Labels may repeat, so a line is known by its place.
  const lines = reportChannels(snapshot.channel_breakdown)
    .flatMap(({ types, ...channel }) => [
      { ...channel, bold: true },
      ...types.map((type) => ({ ...type, indent: true })),
    ])
    .map((line, place) => ({ line, place }));
  return (
    <>
      <ColumnHeadings first="Order source / type" />
      {lines.map(({ line, place }) => (
        <SplitRow key={place} snapshot={snapshot} {...line} />
      ))}
      {lines.length === 0 && <Note>No collected payments.</Note>}
      <SplitRow snapshot={snapshot} label="Total" bold {...splitOf(snapshot, 'sales')} />
    </>
  );
}

export function SalesBreakdown({ snapshot }: OfSnapshot) {
  return (
    <ReportSection title="Sales breakdown">
      <Note>Includes surcharges, tips and delivery, before refunds.</Note>
      <ChannelTable snapshot={snapshot} />
    </ReportSection>
  );
}

export function PaymentBreakdown({ snapshot }: OfSnapshot) {
  // `??` replaces just a missing count, so a real 0 is still printed as 0.
  const cards = figure(snapshot, 'card_payment_count') ?? NO_VALUE;
  const cash = figure(snapshot, 'cash_payment_count') ?? NO_VALUE;
  // A line may carry a `screenLabel` that differs from its `label`. The screen shows the former,
  // while the latter stays the key and must be unique. Without a card and cash split for tips,
  // tips and delivery appear below as single amounts.
  return (
    <ReportSection title="Payment breakdown">
      <Note>{`Card payments (${cards}) · Cash payments (${cash})`}</Note>
      <ColumnHeadings />
      {paymentLines(snapshot).map(({ label, screenLabel = label, ...line }) => (
        <SplitRow key={label} snapshot={snapshot} label={screenLabel} {...line} />
      ))}
      <Note>Sales exclude surcharges, tips and delivery. Discounts are already deducted.</Note>
      {!hasTipsSplit(snapshot) && (
        <>
          <AmountRow label="Total tips" value={figureText(figure(snapshot, 'tips_minor'), snapshot)} />
          <AmountRow
            label="Total delivery charges"
            value={figureText(figure(snapshot, 'delivery_minor'), snapshot)}
          />
        </>
      )}
    </ReportSection>
  );
}
