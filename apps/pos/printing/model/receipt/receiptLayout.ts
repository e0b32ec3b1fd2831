export type PaperWidth = 58 | 80;

/** Printable dots across the paper, which is also the page's width in pixels. */
export const PAPER_DOTS: Record<PaperWidth, number> = { 58: 384, 80: 576 };

export const paperWidthOptions = ([80, 58] as const).map((value) => ({ value, label: `${value} mm` }));

export const receiptTextSizes = [
  { value: 'small', label: 'Small', fontSize: 24, lineHeight: 1.2, rowGap: 6, spacing: 1 },
  { value: 'medium', label: 'Medium', fontSize: 28, lineHeight: 1.1, rowGap: 2, spacing: 0.5 },
  { value: 'large', label: 'Large', fontSize: 32, lineHeight: 1.05, rowGap: 2, spacing: 0.65 },
  { value: 'extra-large', label: 'Extra large', fontSize: 40, lineHeight: 1.05, rowGap: 2, spacing: 0.65 },
] as const;

export type ReceiptTextSize = (typeof receiptTextSizes)[number]['value'];

export const receiptTextSizeValues = receiptTextSizes.map((size) => size.value);

export function textSizeMetrics(textSize: ReceiptTextSize) {
  const metrics = receiptTextSizes.find((size) => size.value === textSize);
  if (!metrics) throw new Error('Unsupported receipt text size');
  return metrics;
}

const receiptDefaults = {
  margin: 0,
  fontSize: 24,
  lineHeight: 1.2,
  rowGap: 6,
  groupIndent: 45,
  top: 4,
  bottom: 12,
};

export type ReceiptLayout = typeof receiptDefaults;

export const layoutBounds: Record<keyof ReceiptLayout, [min: number, max: number]> = {
  margin: [0, 36],
  fontSize: [18, 40],
  lineHeight: [1, 1.7],
  rowGap: [0, 18],
  groupIndent: [20, 54],
  top: [0, 60],
  bottom: [0, 60],
};

/** The defaults, then the text size's own measures, then the caller's. */
export function resolveLayout(textSize: ReceiptTextSize, overrides: Partial<ReceiptLayout>): ReceiptLayout {
  const { fontSize, lineHeight, rowGap } = textSizeMetrics(textSize);
  const layout: ReceiptLayout = { ...receiptDefaults, fontSize, lineHeight, rowGap };
  for (const key of Object.keys(layoutBounds) as (keyof ReceiptLayout)[]) {
    const value = overrides[key];
    if (value === undefined) continue;
    const [min, max] = layoutBounds[key];
    if (!Number.isFinite(value) || value < min || value > max) throw new Error(`Invalid ${key}`);
    layout[key] = value;
  }
  return layout;
}

/** What the style sheet and every row need to know of the page they are on. */
export type ReceiptPage = {
  paperWidth: PaperWidth;
  layout: ReceiptLayout;
  minimal: boolean;
  /** Scales a gap to the text size, in whole pixels. */
  space: (pixels: number) => number;
};
