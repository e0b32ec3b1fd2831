/*
 * Turns a receipt's rows into one HTML string, in row order. After a check of its texts, a row
 * goes to blockHtml, which claims rules, report tables, codes and images; a null from there passes
 * the row to textRowHtml along with its neighbours. A customer box can span several rows, so
 * rowsHtml tracks whether one is open and throws on a nested or unclosed box.
 */
import { escapeHtml } from '@/lib/escapeHtml';
import { checkAmounts, checkImageUrl, checkQrCode, checkTexts } from './checkReceiptRow';
import { PAPER_DOTS, type ReceiptPage } from './receiptLayout';
import type { ReceiptRow } from './receiptRow';
import { printable, textRowHtml } from './textRowHtml';

/** Four modules on each side. */
const QR_QUIET_ZONE = 8;

function reportRowHtml(row: ReceiptRow, amounts: string[]): string {
  checkAmounts(amounts);
  const cells = amounts.map((amount) => `<span class="report-amount">${printable(amount)}</span>`).join('');
  return `<div class="report-table${row.bold ? ' bold' : ''}"><span>${printable(row.text)}</span>${cells}</div>`;
}

/** A whole number of dots per module keeps the code sharp enough to scan. */
function qrCodeHtml(image: string, modules: number, page: ReceiptPage): string {
  checkQrCode(image, modules);
  const span = modules + QR_QUIET_ZONE;
  // The span includes the quiet zone, so the image has to bring that border with it. With 33
  // modules and 500 dots between the margins, the span is 41, each module gets 12 dots and the
  // code is 492 wide.
  const size = span * Math.floor((PAPER_DOTS[page.paperWidth] - 2 * page.layout.margin) / span);
  // Centred as a flex item, a code wider than a design's padding allows overhangs both sides alike.
  const frame = `display:flex;justify-content:center;margin:${page.space(20)}px 0`;
  const look = `width:${size}px;height:${size}px;flex:none;image-rendering:pixelated`;
  return `<div style="${frame}"><img alt="Scan to pay" src="${image}" style="${look}"></div>`;
}

function imageHtml(url: string, place: 'brand' | 'logo'): string {
  checkImageUrl(url);
  return `<div class="${place}"><img alt="" src="${escapeHtml(url)}"></div>`;
}

/** Null for a text row. */
function blockHtml(row: ReceiptRow, page: ReceiptPage): string | null {
  if (row.rule) return '<hr>';
  if (row.amounts) return reportRowHtml(row, row.amounts);
  // Empty rather than null: a brand row without an image prints nothing, where null would send it
  // on as a text row.
  if (row.icon === 'brand' && !row.imageUrl) return '';
  if (row.qrImage) return qrCodeHtml(row.qrImage, row.qrModules ?? 0, page);
  if (row.imageUrl) return imageHtml(row.imageUrl, row.icon === 'brand' ? 'brand' : 'logo');
  return null;
}

export function rowsHtml(rows: readonly ReceiptRow[], page: ReceiptPage): string {
  let html = '';
  let isBoxOpen = false;
  for (const [index, row] of rows.entries()) {
    checkTexts(row);
    const block = blockHtml(row, page);
    // Block rows leave the loop here, so boxStart and boxEnd have no effect on them.
    if (block !== null) {
      html += block;
      continue;
    }
    if (row.boxStart) {
      if (isBoxOpen) throw new Error('Nested receipt boxes');
      html += '<section class="customer">';
      isBoxOpen = true;
    }
    html += textRowHtml(row, page, rows[index - 1], rows[index + 1]);
    // Closing after the row is added lets a row with both flags form a box of its own. A boxEnd
    // with no box open is ignored.
    if (row.boxEnd && isBoxOpen) {
      html += '</section>';
      isBoxOpen = false;
    }
  }
  if (isBoxOpen) throw new Error('Unclosed receipt box');
  return html;
}
