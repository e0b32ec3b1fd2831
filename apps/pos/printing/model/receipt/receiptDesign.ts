import { z } from 'zod';
import { clamp } from '@/lib/clamp';
import { layoutBounds, receiptTextSizeValues } from './receiptLayout';

export const receiptDesignMinFontSize = 18;
export const receiptDesignMaxFontSize = 64;

const [minPageFontSize, maxPageFontSize] = layoutBounds.fontSize;
const [minLineHeight, maxLineHeight] = layoutBounds.lineHeight;
const partFontSize = z.int().min(receiptDesignMinFontSize).max(receiptDesignMaxFontSize);

// Parsing answers the keys in this order, so equal designs have equal JSON texts.
const receiptDesignSchema = z.object({
  preset: z.literal([1, 2, 3, 4]),
  style: z.enum(['regular', 'compact']),
  font: z.enum(['normal', 'mono']),
  fontSize: z.int().min(minPageFontSize).max(maxPageFontSize),
  lineHeight: z.number().min(minLineHeight).max(maxLineHeight),
  padding: z.literal([10, 20, 30]),
  useIndents: z.boolean(),
  highlightIndents: z.boolean(),
  hideLogo: z.boolean(),
  hideFooter: z.boolean(),
  separatorThickness: z.literal([1, 2, 3]),
  separatorStyle: z.enum(['solid', 'dashed', 'dotted']),
  boldTitles: z.boolean(),
  headerFontSize: partFontSize,
  customerFontSize: partFontSize,
  noteFontSize: partFontSize,
  itemFontSize: partFontSize,
  modifierFontSize: partFontSize,
  summaryFontSize: partFontSize,
  /** When set, the rest is ignored and the page has the built-in look at this text size. */
  legacyTextSize: z.enum(receiptTextSizeValues).optional(),
});

export type ReceiptDesign = z.infer<typeof receiptDesignSchema>;

export const defaultReceiptDesign: ReceiptDesign = {
  preset: 1,
  style: 'regular',
  font: 'normal',
  fontSize: 24,
  lineHeight: 1.2,
  padding: 20,
  useIndents: true,
  highlightIndents: true,
  hideLogo: false,
  hideFooter: false,
  separatorThickness: 2,
  separatorStyle: 'solid',
  boldTitles: true,
  headerFontSize: 24,
  customerFontSize: 24,
  noteFontSize: 24,
  itemFontSize: 28,
  modifierFontSize: 24,
  summaryFontSize: 24,
};

const compactDesign: ReceiptDesign = {
  ...defaultReceiptDesign,
  style: 'compact',
  headerFontSize: 29,
  itemFontSize: 24,
  lineHeight: 1.1,
  separatorThickness: 1,
  highlightIndents: false,
};

export const receiptDesignPresets: readonly ReceiptDesign[] = [
  defaultReceiptDesign,
  { ...compactDesign, preset: 2, modifierFontSize: 22, separatorStyle: 'dashed' },
  { ...defaultReceiptDesign, preset: 3, font: 'mono', separatorThickness: 1 },
  {
    ...compactDesign,
    preset: 4,
    font: 'mono',
    modifierFontSize: 20,
    useIndents: false,
    separatorStyle: 'dotted',
    boldTitles: false,
  },
];

/** Reads a stored design. Sizes that earlier versions did not store follow the page's font size. */
export function normalizeReceiptDesign(value: unknown): ReceiptDesign {
  if (typeof value !== 'object' || value === null) throw new Error('Invalid receipt design');
  const { fontSize = defaultReceiptDesign.fontSize, style }: Partial<ReceiptDesign> = value;
  const headerScale = style === 'compact' ? 1.2 : 1;
  const parsed = receiptDesignSchema.safeParse({
    ...defaultReceiptDesign,
    headerFontSize: clamp(Math.round(fontSize * headerScale), minPageFontSize, maxPageFontSize),
    customerFontSize: fontSize,
    noteFontSize: fontSize,
    summaryFontSize: fontSize,
    ...value,
  });
  if (!parsed.success) throw new Error('Invalid receipt design');
  const { legacyTextSize, ...design } = parsed.data;
  return legacyTextSize ? { ...design, legacyTextSize } : design;
}
