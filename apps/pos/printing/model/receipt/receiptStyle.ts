import type { DocumentKind } from '../documents/printDocument';
import { defaultReceiptDesign, type ReceiptDesign } from './receiptDesign';
import { type ReceiptTextSize, textSizeMetrics } from './receiptLayout';

/** A named design for one kind of document, shared by every device of the location. */
export type ReceiptStyle = {
  id: string;
  version: number;
  name: string;
  createdAt: string;
  design: ReceiptDesign;
  /** "original" stands for a printer's former text size. Styles of earlier versions have no source. */
  source?: 'saved' | 'original';
};

export const STYLE_KINDS: readonly DocumentKind[] = ['kitchen', 'receipt'];
export const MAX_STYLE_NAME_LENGTH = 60;

const ORIGINAL_SUFFIX = ' — Original';

/** The style that prints just as the text size did before printers had styles. */
export function originalStyle(printerName: string, textSize: ReceiptTextSize) {
  const { fontSize, lineHeight } = textSizeMetrics(textSize);
  const titleSize = Math.min(40, Math.round((fontSize * 30) / 23));
  const design: ReceiptDesign = {
    ...defaultReceiptDesign,
    fontSize,
    lineHeight,
    headerFontSize: titleSize,
    itemFontSize: titleSize,
    customerFontSize: fontSize,
    noteFontSize: fontSize,
    modifierFontSize: fontSize,
    summaryFontSize: fontSize,
    legacyTextSize: textSize,
  };
  const name = `${printerName}${ORIGINAL_SUFFIX}`.slice(0, MAX_STYLE_NAME_LENGTH);
  return { name, design, source: 'original' as const };
}

function isOriginal({ source, design, name }: ReceiptStyle): boolean {
  return source ? source === 'original' : Boolean(design.legacyTextSize) && name.endsWith(ORIGINAL_SUFFIX);
}

/** The styles that earlier migrations made and that the originals have replaced. */
export function migrationLeftovers(styles: ReceiptStyle[], activeId: string | null): ReceiptStyle[] {
  const [oldest] = styles
    .filter(isOriginal)
    .map((style) => style.createdAt)
    .sort();
  if (!oldest) return [];
  return styles.filter((style) => {
    if (style.source || isOriginal(style) || style.createdAt > oldest) return false;
    const wasMadeForPrinter =
      style.design.legacyTextSize && / — (Kitchen ticket|Customer copy)$/.test(style.name);
    return wasMadeForPrinter || style.id === activeId;
  });
}
