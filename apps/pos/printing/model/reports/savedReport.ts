import { formatInstant } from '@/lib/zonedTime';

export type PaymentSide = 'card' | 'cash';
/** The figures that a report gives for cards and for cash apart. */
export type SplitFigure = 'sales' | 'food' | 'surcharges' | 'tips' | 'delivery' | 'refunds' | 'discounts';

type WholeFigure =
  | 'gross_sales'
  | 'tips'
  | 'delivery'
  | 'gross_fees'
  | 'net_fees'
  | 'opening_float'
  | 'cash_added'
  | 'cash_removed'
  | 'expected_cash'
  | 'actual_cash'
  | 'cash_difference';

export type FigureName =
  | `${WholeFigure | `${PaymentSide}_${SplitFigure}`}_minor`
  | `${PaymentSide}_payment_count`
  | 'payment_count'
  | 'net_fee_percent';

/** Older reports lack some figures: read them with `figure`. */
export type ReportSnapshot = Partial<Record<FigureName, unknown>> & {
  restaurant_name?: string;
  register_name?: string;
  currency?: string;
  timezone?: string | null;
  report_type?: 'x' | 'z';
  period_start?: string | null;
  /** Payments are included up to this instant. */
  as_of: string;
  channel_breakdown?: unknown;
};

/** An X or Z report as the backend computed and saved it. The app never totals payments itself. */
export type SavedReport = {
  id: string;
  business_date: string;
  generated_at: string;
  /** "closeout", or anything else for a report made on demand. */
  source: string;
  is_test: boolean;
  report_type?: 'x' | 'z';
  snapshot: ReportSnapshot;
};

export const DEFAULT_REPORT_ZONE = 'Europe/London';

export const isCloseout = (report: SavedReport) => report.source === 'closeout';

export const reportSourceName = (report: SavedReport) => (isCloseout(report) ? 'POS closeout' : 'On demand');

export function reportTitle({ report_type, snapshot }: SavedReport): string {
  return (report_type ?? snapshot.report_type) === 'x' ? 'X-Day report' : 'Z-day report';
}

export function reportTimestamp(instant: string, timeZone?: string | null): string {
  const text = formatInstant(instant, {
    timeZone: timeZone || DEFAULT_REPORT_ZONE,
    day: '2-digit',
    month: 'short',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
    timeZoneName: 'short',
  });
  return text || instant;
}
