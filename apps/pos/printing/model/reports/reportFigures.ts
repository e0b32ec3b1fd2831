/*
 * Reads figures from a saved report and derives the lines that depend on them. Values enter
 * through figure, which turns anything but a finite number into null; minus passes that null on,
 * and figureText finally shows it as "Pending". Sums and sign changes are built on minus, so the
 * rule for missing figures sits in one place. Amounts are in minor units.
 */
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { FigureName, ReportSnapshot, SavedReport, SplitFigure } from './savedReport';

/** Null where the report lacks it. Whatever is worked out from a missing figure is missing too. */
export type Figure = number | null;
export type Split = { card: Figure; cash: Figure };

export type ReportFeeRow = {
  label: string;
  value: string;
  bold: boolean;
  positive: boolean;
  indent?: boolean;
};

type PaymentLine = Split & {
  label: string;
  /** The screen has room for more words than the paper. */
  screenLabel?: string;
  bold?: boolean;
  positive?: boolean;
};

/**
 * Zero is a real figure and stays. The string "5", NaN and an absent field all give null.
 */
export function figure(snapshot: ReportSnapshot, name: FigureName): Figure {
  const value = snapshot[name];
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}

export const minus = (a: Figure, b: Figure): Figure => (a === null || b === null ? null : a - b);
/** Zero stays a plain zero. */
export const negated = (value: Figure): Figure => minus(0, value);
/**
 * Subtracting the negated cash adds it under the null rule of minus: 900 and 100 give 900 - (-100)
 * = 1000, while one missing side makes the total missing.
 */
export const totalOf = ({ card, cash }: Split): Figure => minus(card, negated(cash));

export function splitOf(snapshot: ReportSnapshot, name: SplitFigure): Split {
  return { card: figure(snapshot, `card_${name}_minor`), cash: figure(snapshot, `cash_${name}_minor`) };
}

/**
 * The sides are worked out apart, so a missing cash figure leaves the card result intact.
 */
const splitMinus = (a: Split, b: Split): Split => ({
  card: minus(a.card, b.card),
  cash: minus(a.cash, b.cash),
});

export function figureText(value: Figure, { currency }: ReportSnapshot): string {
  return value === null ? 'Pending' : formatMinorCurrency(value, currency);
}

/** Older reports give tips and delivery charges only as totals. */
export function hasTipsSplit(snapshot: ReportSnapshot): boolean {
  // Takes all four card and cash figures. If one is missing, the report counts as having no split.
  return totalOf(splitOf(snapshot, 'tips')) !== null && totalOf(splitOf(snapshot, 'delivery')) !== null;
}

/** The lines of the payment breakdown. */
export function paymentLines(snapshot: ReportSnapshot): PaymentLine[] {
  const of = (name: SplitFigure) => splitOf(snapshot, name);
  // Without the split, the extras are what sales leave after food and surcharges: card figures of
  // 900, 600 and 100 give 200 for tips and delivery together.
  const extras = hasTipsSplit(snapshot)
    ? [
        { label: 'Tips', ...of('tips') },
        { label: 'Delivery', screenLabel: 'Delivery charges', ...of('delivery') },
      ]
    : [
        {
          label: 'Tips & delivery',
          screenLabel: 'Tips and delivery',
          ...splitMinus(splitMinus(of('sales'), of('food')), of('surcharges')),
        },
      ];
  // Refunds are saved as positive amounts and subtracted from zero here, so 250 shows as -250 and
  // zero does not turn into -0.
  return [
    { label: 'Sales excl. extras', screenLabel: 'Sales excluding extras', ...of('food') },
    { label: 'Surcharges', screenLabel: 'Surcharges paid to you', positive: true, ...of('surcharges') },
    ...extras,
    { label: 'Before refunds', ...of('sales'), bold: true },
    { label: 'Refunds', ...splitMinus({ card: 0, cash: 0 }, of('refunds')) },
    { label: 'After refunds', ...splitMinus(of('sales'), of('refunds')), bold: true },
  ];
}

export function zReportFeeRows({ snapshot }: SavedReport): ReportFeeRow[] {
  const row = (label: string, value: Figure) => ({
    label,
    value: figureText(value, snapshot),
    bold: false,
    positive: false,
  });
  const netFees = figure(snapshot, 'net_fees_minor');
  const percent = figure(snapshot, 'net_fee_percent');
  // A missing percentage is "Pending" only while the net fees are missing too. With known net fees
  // it shows a dash.
  const withoutPercent = netFees === null ? 'Pending' : '—';
  return [
    row('Card Charge Gross Fees', figure(snapshot, 'gross_fees_minor')),
    { ...row('Surcharges', negated(totalOf(splitOf(snapshot, 'surcharges')))), positive: true, indent: true },
    { ...row('NET Fees', netFees), bold: true },
    {
      label: 'NET %',
      value: percent === null ? withoutPercent : `${percent.toFixed(1)}%`,
      bold: true,
      positive: false,
    },
  ];
}

/**
 * Null and zero both get the plain label, so a pending difference claims neither short nor over.
 */
export function differenceLabel(difference: Figure): string {
  if (!difference) return 'Difference';
  return difference < 0 ? 'Difference (short)' : 'Difference (over)';
}
