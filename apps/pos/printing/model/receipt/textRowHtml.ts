/*
 * Builds the HTML of one text row: a div with classes from the row's flags, an inline style for
 * size, gap and indent, and an optional icon, left part and right part as content. A depth above 0
 * makes the row an option, and comparing it with the neighbours' depths marks where a run of
 * options starts and ends. The row's texts go through printable, which escapes them, before they
 * enter the markup.
 */
import { clamp } from '@/lib/clamp';
import { escapeHtml } from '@/lib/escapeHtml';
import { checkBoldPrefix } from './checkReceiptRow';
import assets from './receiptAssets.json';
import type { ReceiptPage } from './receiptLayout';
import { MAX_ROW_DEPTH, PRODUCT_TITLE_SIZE, type ReceiptRow } from './receiptRow';

/** The row size that stands for the page's own font size. */
const BASE_SIZE = 23;

/** Control characters have no glyph and would print as boxes. Line breaks are kept. */
export const printable = (text: string | undefined) => escapeHtml((text ?? '').replace(/[^\P{Cc}\n]/gu, ' '));

/**
 * A missing, zero or non-numeric depth falls back to the indent flag, which counts as depth 1. A
 * negative depth becomes 0.
 */
const depthOf = (row: ReceiptRow) => clamp(Number(row.depth) || (row.indent ? 1 : 0), 0, MAX_ROW_DEPTH);

/**
 * A missing row, a rule, an image or an icon counts as depth 0, so a run of options stops beside
 * it.
 */
const neighbourDepth = (row?: ReceiptRow) =>
  !row || row.rule || row.imageUrl || row.icon ? 0 : depthOf(row);

const opensGroup = (row?: ReceiptRow) => row?.bold || row?.boldPrefix || row?.groupStart;

/**
 * Payment amount wins over size, and size over tall. A size of 46 gives 2em; 60 is held to 48,
 * about 2.09em. Dividing by the layout's font size cancels it out, so a payment amount depends on
 * the paper width alone.
 */
function fontScale(row: ReceiptRow, page: ReceiptPage): number {
  if (row.paymentAmount) return (page.paperWidth === 80 ? 76 : 50) / page.layout.fontSize;
  if (Number(row.size)) return clamp(Number(row.size), 14, 48) / BASE_SIZE;
  return row.tall ? 30 / BASE_SIZE : 1;
}

/**
 * Expects a depth of 1 or more. At width 80, a minimal page gives 44 for depth 1 and 62 for depth
 * 2; other pages start at 6 and add the layout's group indent for each further level.
 */
function indentation(depth: number, { minimal, paperWidth, layout }: ReceiptPage): number {
  if (minimal) return (depth - 1) * 18 + (paperWidth === 80 ? 44 : 28);
  return (depth - 1) * (paperWidth === 80 ? layout.groupIndent : 28) + 6;
}

function inlineStyle(row: ReceiptRow, depth: number, page: ReceiptPage): string {
  const gap = page.space(clamp(Number(row.gap) || 0, 0, 60));
  let style = `font-size:${fontScale(row, page)}em;margin-bottom:${page.minimal ? Math.min(gap, 5) : gap}px`;
  if (depth > 0) style += `;margin-left:${indentation(depth, page)}px;padding-left:18px`;
  // Has to follow the indent: the later padding-left of 16px replaces the 18px of an option.
  if (row.padding) style += ';padding-left:16px;padding-right:16px';
  return style;
}

/**
 * The prefix is cut off by its length, so the text must begin with it; textRowHtml calls
 * checkBoldPrefix first. "NOTE No onions" becomes a bold NOTE followed by " No onions".
 */
function leftHtml({ text, boldPrefix }: ReceiptRow): string {
  const bold = boldPrefix || (text?.startsWith('NOTE ') ? 'NOTE' : '');
  return bold ? `<strong>${printable(bold)}</strong>${printable(text?.slice(bold.length))}` : printable(text);
}

function iconHtml({ icon }: ReceiptRow): string {
  return icon === 'star' || icon === 'alarm' ? `<img class="icon" alt="" src="${assets.icons[icon]}">` : '';
}

function contentHtml(row: ReceiptRow, itemHeading: RegExpExecArray | null): string {
  const right = printable(row.right);
  if (row.schedule) {
    return `<span class="alarm">${iconHtml(row)}</span><span>${printable(row.text)}<strong>${right}</strong></span>`;
  }
  const left = itemHeading
    ? `<span class="quantity">${printable(itemHeading[1])}</span><span>${printable(itemHeading[2])}</span>`
    : leftHtml(row);
  // A phone number or an amount may take more than its column, so as to stay on one line.
  const rightClass = /^\S{1,16}$/.test(row.right ?? '') ? 'right unbroken' : 'right';
  return `${iconHtml(row)}<span class="left">${left}</span>${right && `<span class="${rightClass}">${right}</span>`}`;
}

/** The rows before and after tell where the bar beside a run of options starts and ends. */
export function textRowHtml(row: ReceiptRow, page: ReceiptPage, before?: ReceiptRow, after?: ReceiptRow) {
  checkBoldPrefix(row);
  const text = row.text ?? '';
  const depth = depthOf(row);
  const isOption = depth > 0;
  const isProductTitle = row.bold && row.size === PRODUCT_TITLE_SIZE && !isOption;
  // "2 Hummus" splits into 2 and Hummus. "9pcs Buffalo Wings" has no space after its number and
  // stays whole.
  const itemHeading = page.minimal && isProductTitle ? /^(\d+(?:\.\d+)?)\s+([\s\S]+)$/.exec(text) : null;
  // A bold heading at depth 1 starts a run, and plain choices below it at the same depth continue
  // it. The next bold heading ends that run and starts another, even with no change of depth.
  const classes = Object.entries({
    row: true,
    'order-summary': row.orderSummary,
    'receipt-note': /^\s*NOTE(?::|\s|$)/.test(text),
    'customer-detail': row.customerDetail,
    'receipt-heading': row.header || row.boxStart,
    'product-title': isProductTitle,
    'item-heading': itemHeading,
    'payment-amount': row.paymentAmount,
    bold: row.bold,
    center: row.center,
    inverse: row.inverse,
    option: isOption,
    'option-start': isOption && (neighbourDepth(before) !== depth || opensGroup(row)),
    'option-end': isOption && (neighbourDepth(after) !== depth || opensGroup(after)),
    schedule: row.schedule,
    'box-heading': row.boxStart,
  })
    .filter(([, applies]) => applies)
    .map(([name]) => name);
  return `<div class="${classes.join(' ')}" style="${inlineStyle(row, depth, page)}">${contentHtml(row, itemHeading)}</div>`;
}
