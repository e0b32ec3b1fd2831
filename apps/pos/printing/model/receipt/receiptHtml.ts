import { isRecord } from '@/lib/json';
import { compactReceiptRows } from './compactReceiptRows';
import { builtInCss, designCss, mediumWeightCss, minimalCss, NO_SOLID_BLACK_CSS } from './receiptCss';
import { normalizeReceiptDesign, type ReceiptDesign } from './receiptDesign';
import {
  PAPER_DOTS,
  type PaperWidth,
  type ReceiptLayout,
  type ReceiptPage,
  type ReceiptTextSize,
  resolveLayout,
  textSizeMetrics,
} from './receiptLayout';
import type { ReceiptRow } from './receiptRow';
import { rowsHtml } from './rowsHtml';

export type ReceiptHtmlOptions = {
  paperWidth?: PaperWidth;
  textSize?: ReceiptTextSize;
  /** Also gives the variant, the font, the font size and the line height, unless they are given here. */
  design?: ReceiptDesign | null;
  layout?: Partial<ReceiptLayout>;
  variant?: 'current' | 'minimal';
  font?: ReceiptDesign['font'];
  avoidSolidBlack?: boolean;
};

/** Five hundred, and the sender's line with the job number. */
const MAX_ROWS = 501;
const MAX_PRINTER_HTML_LENGTH = 1_499_000;
/** So many stay within what the sender takes for a page, also with long notes in a large design. */
const ROWS_PER_PAGE = 80;

function withoutFooter(rows: readonly ReceiptRow[]): readonly ReceiptRow[] {
  const marked = rows.findIndex((row) => row.footerStart);
  // Documents stored before footers were marked end their body with the payment method.
  const cut =
    marked >= 0
      ? marked
      : rows.findIndex((row) => row.text === 'Payment method' && row.right && !row.depth) + 1;
  if (cut === 0) return rows;
  const resumed = rows.findIndex((row, index) => index >= cut && row.afterFooter);
  return [...rows.slice(0, cut), ...(resumed >= 0 ? withoutFooter(rows.slice(resumed)) : [])];
}

const shownRows = (rows: readonly ReceiptRow[], design?: ReceiptDesign | null) =>
  design?.hideFooter ? withoutFooter(rows) : rows;

function parted(rows: readonly ReceiptRow[]): (readonly ReceiptRow[])[] {
  if (rows.length <= ROWS_PER_PAGE) return [rows];
  const end = rows.slice(0, ROWS_PER_PAGE).findLastIndex((row) => row.rule) + 1 || ROWS_PER_PAGE;
  return [rows.slice(0, end), ...parted(rows.slice(end))];
}

/**
 * A banquet's ticket is metres long, and drawn as pages that follow each other on the paper. They part at rules, so that boxes and
 * dishes stay whole. The footer is left out before, since a page alone does not show where it began.
 */
export const receiptPages = (rows: readonly ReceiptRow[], design: ReceiptDesign | null) =>
  parted(shownRows(rows, design));

/** One self-contained page, as wide in pixels as the paper is in dots. */
export function receiptHtml(rows: readonly ReceiptRow[], options: ReceiptHtmlOptions = {}): string {
  const { paperWidth = 80, textSize = 'small', avoidSolidBlack } = options;
  const design = options.design ? normalizeReceiptDesign(options.design) : null;
  if (design?.legacyTextSize) {
    return receiptHtml(rows, { paperWidth, textSize: design.legacyTextSize, avoidSolidBlack });
  }
  if (paperWidth !== 58 && paperWidth !== 80) throw new Error('Unsupported paper width');
  if (!Array.isArray(rows) || rows.length === 0 || rows.length > MAX_ROWS)
    throw new Error('Invalid receipt rows');
  if (rows.some((row) => !isRecord(row))) throw new Error('Invalid receipt row');

  const minimal = options.variant ? options.variant === 'minimal' : design?.style === 'compact';
  const font = options.font ?? design?.font ?? (minimal ? 'mono' : 'normal');
  const chosen = { fontSize: design?.fontSize, lineHeight: design?.lineHeight, ...options.layout };
  const { spacing } = textSizeMetrics(textSize);
  const page: ReceiptPage = {
    paperWidth,
    minimal,
    layout: resolveLayout(textSize, chosen),
    space: (pixels) => Math.round(pixels * spacing),
  };

  const shown = shownRows(rows, design);
  const body = rowsHtml(minimal ? compactReceiptRows(shown) : shown, page);
  const css = [
    builtInCss(page),
    minimal || font === 'mono' ? mediumWeightCss(font) : '',
    minimal ? minimalCss(page, chosen) : '',
    design ? designCss(design, minimal, font) : '',
    avoidSolidBlack ? NO_SOLID_BLACK_CSS : '',
  ].join('');
  const head = `<meta charset="utf-8"><meta name="viewport" content="width=${PAPER_DOTS[paperWidth]}"><style>${css}</style>`;
  return `<!doctype html><html><head>${head}</head><body><main id="receipt">${body}</main></body></html>`;
}

/** The same page within the size that the native renderer takes: images give way, the largest first. */
export function printerReceiptHtml(rows: readonly ReceiptRow[], options?: ReceiptHtmlOptions): string {
  const html = receiptHtml(rows, options);
  if (html.length <= MAX_PRINTER_HTML_LENGTH) return html;
  const imageLength = (row: ReceiptRow) => row.imageUrl?.length ?? 0;
  const [largest] = rows.filter(imageLength).sort((a, b) => imageLength(b) - imageLength(a));
  if (!largest) {
    throw new Error(
      'This ticket is too large to render. Nothing was sent. Contact support with the print job number.',
    );
  }
  const lighter = rows.map((row) => (row === largest ? { ...row, imageUrl: undefined } : row));
  return printerReceiptHtml(lighter, options);
}
