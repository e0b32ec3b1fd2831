import assets from './receiptAssets.json';
import type { ReceiptDesign } from './receiptDesign';
import { PAPER_DOTS, type ReceiptLayout, type ReceiptPage } from './receiptLayout';

// A page's style sheet is these blocks in this order, each overriding those before it.

const fontFace = (family: string, weight: number, url: string) =>
  `@font-face{font-family:${family};src:url(${url}) format("woff2");font-weight:${weight};font-style:normal;font-display:block}`;

export function builtInCss({ paperWidth, layout, space }: ReceiptPage): string {
  const width = PAPER_DOTS[paperWidth];
  const wide = paperWidth === 80;
  const halfGap = layout.rowGap / 2;
  return `
${fontFace('Receipt', 400, assets.sans.regular)}
${fontFace('Receipt', 700, assets.sans.bold)}
* { box-sizing: border-box }
html, body { margin: 0; padding: 0; background: #fff; color: #000; width: ${width}px }
body { font-family: Receipt, sans-serif; font-size: ${layout.fontSize}px; line-height: ${layout.lineHeight};
  font-synthesis: none }
#receipt { padding: ${layout.top}px ${layout.margin}px ${layout.bottom}px; width: ${width}px;
  overflow-wrap: break-word; overflow-wrap: anywhere }
.report-table { display: grid; grid-template-columns: minmax(0, 1.35fr) repeat(3, minmax(max-content, 1fr));
  column-gap: ${wide ? 6 : 4}px; font-size: ${wide ? 21 : 14}px; line-height: 1.25; padding: 5px 0 }
.report-table > span { min-width: 0; overflow-wrap: anywhere }
.report-amount { text-align: right; font-variant-numeric: tabular-nums; white-space: nowrap }
.row { display: flex; align-items: flex-start; gap: 12px; padding: ${halfGap}px 0; white-space: pre-wrap }
/* A system browser older than Chromium 84 knows neither plain "appearance" nor gaps between flex items. */
@supports not (appearance: none) { .row > :not(:last-child), .quantity { margin-right: 8px } }
.left { flex: 1; min-width: 0 }
.right { text-align: right; max-width: 57%; flex-shrink: 0 }
.right.unbroken { max-width: 100% }
/* On narrow paper a value drops below its label rather than split a word of it. */
.row:has(> .right) { flex-wrap: wrap; row-gap: 0 }
.row:has(> .right) > .left { flex-basis: min-content; overflow-wrap: break-word }
.row > .right { margin-left: auto }
/* A ticket's title and its time share a line only where both fit whole. */
.row.box-heading > .left:not(:last-child) { flex-basis: auto }
.box-heading > .right { max-width: 100% }
.product-title { word-spacing: .1em }
.bold, strong { font-weight: 700 }
.center { justify-content: center; text-align: center }
.center .left { flex: 0 1 auto }
.inverse { background: #000; color: #fff; border-radius: 12px; padding: ${space(10)}px 16px; align-items: center }
.option { position: relative; border-left: 2px solid transparent }
.option::before { content: ""; position: absolute; left: -2px; width: 2px; top: 0; bottom: 0; background: #000 }
.option-start { margin-top: ${space(8)}px }
.option-start::before { top: calc(${halfGap}px + .22em) }
.option-end::before { bottom: calc(${halfGap}px + .18em) }
.logo { text-align: center; padding-bottom: 4px }
.logo img { display: block; margin: 0 auto; width: 112px; height: 80px; object-fit: contain; filter: grayscale(1) }
.brand { text-align: center; margin-top: ${space(10)}px }
.brand img { width: 138px; height: 60px; object-fit: contain; filter: grayscale(1) }
.icon { width: 26px; height: 26px; flex: none }
.inverse .icon, .alarm .icon { filter: invert(1) }
.inverse > .icon { position: relative; top: -1px }
hr { border: 0; border-top: 2px solid #000; margin: ${space(12)}px 0 }
.customer { border: 2px solid #000; border-radius: 15px; overflow: hidden; margin-bottom: ${space(22)}px }
.customer .row { padding: ${space(3)}px 14px }
.customer .box-heading { border-radius: 0; padding: ${space(22)}px 14px; margin-bottom: ${space(12)}px !important }
.customer .row:last-child { padding-bottom: ${space(16)}px }
.schedule { border: 2px solid #000; border-radius: 15px; overflow: hidden; align-items: stretch; gap: 20px;
  padding: 0 !important; margin-bottom: ${space(24)}px !important }
.schedule > span:last-child { padding: ${space(12)}px 10px ${space(12)}px 0 }
.schedule strong { display: block; font-size: 1.15em }
.alarm { background: #000; display: flex; align-items: center; justify-content: center; width: 64px; flex: none }`;
}

/** The faces that only the compact look and the monospace font use; other pages are spared their weight. */
export function mediumWeightCss(font: ReceiptDesign['font']): string {
  return `
${fontFace('Receipt', 500, assets.sans.medium)}
${fontFace('ReceiptMono', 400, assets.mono.regular)}
${fontFace('ReceiptMono', 500, assets.mono.medium)}
body { font-family: ${font === 'mono' ? 'ReceiptMono, monospace' : 'Receipt, sans-serif'} }
.bold, strong { font-weight: 500 }`;
}

/** `chosen` holds only the caller's own measures: this look has other defaults than the built-in one. */
export function minimalCss({ paperWidth }: ReceiptPage, chosen: Partial<ReceiptLayout>): string {
  return `
body { line-height: ${chosen.lineHeight ?? 1.2} }
#receipt { padding: ${chosen.top ?? 4}px ${chosen.margin ?? 8}px ${chosen.bottom ?? 12}px }
.row { gap: 8px; padding: 2px 0 }
.row:not(.payment-amount) { font-size: 1em !important; padding-left: 0 !important; padding-right: 0 !important }
.row.bold:where(:not(.payment-amount)) { font-size: 1em !important }
.row.box-heading { font-size: 1.2em !important }
.inverse { background: transparent; color: #000; border-radius: 0 }
.inverse .icon, .alarm .icon { filter: none }
.customer { border: 0; border-bottom: 1px solid #000; border-radius: 0; padding-bottom: 8px; margin-bottom: 10px }
.customer .row { padding: 2px 0 }
.customer .box-heading { padding: 0; margin-bottom: 3px !important }
.customer .row:last-child { padding-bottom: 0 }
.option { border: 0; padding-left: 0 !important; padding-right: 0 !important }
.option::before { display: none }
.option-start { margin-top: 4px }
.item-heading { margin-top: 5px }
.item-heading .left { display: flex; gap: 12px }
.quantity { flex: none; min-width: ${paperWidth === 80 ? 32 : 20}px; font-weight: 400; white-space: nowrap }
.quantity + span { min-width: 0 }
hr { border-top: 1px dashed #aaa; margin: 10px 0 }
.customer:has(+ .schedule) { margin-bottom: 0 }
.schedule { align-items: center; gap: 6px; padding: 8px 0 !important; margin-bottom: 10px !important;
  border: 0; border-bottom: 1px solid #000; border-radius: 0 }
.alarm { background: transparent; width: 24px; align-self: center }
.schedule > span:last-child { padding: 0; min-width: 0 }
.schedule strong { display: inline; font-size: 1em; margin-left: 8px }
.logo img { height: 48px }
.brand { margin-top: 4px }
.brand img { height: 32px }
.icon { width: 22px; height: 22px }`;
}

function optionBarCss({ useIndents, highlightIndents }: ReceiptDesign): string {
  if (useIndents && highlightIndents) {
    return '.row.option { padding-left: 18px !important } .option::before { display: block; left: 0 }';
  }
  const flushLeft = '.row.option { margin-left: 0 !important; padding-left: 0 !important }';
  return `.option::before { display: none } ${useIndents ? '' : flushLeft}`;
}

export function designCss(design: ReceiptDesign, minimal: boolean, font: ReceiptDesign['font']): string {
  const boldWeight = minimal || font === 'mono' ? 500 : 700;
  const titleWeight = design.boldTitles ? boldWeight : 400;
  const separator = `${design.separatorThickness}px ${design.separatorStyle} #000`;
  const minimalSeparators = `
.customer, .schedule { border-bottom: ${separator} }
.customer .box-heading { border-bottom: ${separator}; padding-bottom: 8px; margin-bottom: 8px !important }`;
  return `
#receipt { padding-left: ${design.padding}px; padding-right: ${design.padding}px }
.row.receipt-heading { font-size: ${design.headerFontSize}px !important }
.row.customer-detail { font-size: ${design.customerFontSize}px !important }
${minimal ? minimalSeparators : ''}
hr { border-top: ${separator} }
.row.product-title { font-size: ${design.itemFontSize}px !important; font-weight: ${titleWeight} }
.row.option { font-size: ${design.modifierFontSize}px !important }
.row.order-summary { font-size: ${design.summaryFontSize}px !important }
.row.receipt-note { font-size: ${design.noteFontSize}px !important }
.row.option.bold, .row.option strong { font-weight: ${titleWeight} }
${optionBarCss(design)}
${design.hideLogo ? '.logo { display: none }' : ''}`;
}

/** For printers that fade or stall on large black areas. */
export const NO_SOLID_BLACK_CSS =
  '.inverse,.alarm{background:#fff;color:#000}.inverse .icon,.alarm .icon{filter:none}';
