import {
  applyReceiptLogo,
  applyResellerLogo,
  withoutRemoteImages,
} from '../../model/documents/documentArtwork';
import { type PrintDocument, rowsOf } from '../../model/documents/printDocument';
import type { PrintJob } from '../../model/jobs/printJob';
import { withExtraFeed } from '../../model/printers/escPos';
import { type PrinterProfile, storedProfile } from '../../model/printers/printerProfile';
import { encodeTicket } from '../../model/printers/textTickets';
import { normalizeReceiptDesign, type ReceiptDesign } from '../../model/receipt/receiptDesign';
import { printerReceiptHtml, receiptPages } from '../../model/receipt/receiptHtml';
import type { ReceiptTextSize } from '../../model/receipt/receiptLayout';
import { PRINT_JOB_PLACEHOLDER, type ReceiptRow } from '../../model/receipt/receiptRow';
import type { RenderedTicket } from '../jobs/attempts';
import { requirePrinterModule } from '../printers/nativePrinter';
import { receiptBranding } from '../settings/receiptBranding';
import { loadReceiptDesign } from '../settings/receiptStyles';

const MAX_PAGE_BYTES = 2_000_000;

/** Everything beside the document that decides the bytes. */
type Look = {
  profile: PrinterProfile;
  design: ReceiptDesign | null;
  textSize: ReceiptTextSize;
  avoidSolidBlack: boolean;
  feedLines: number;
};

async function designOf(document: PrintDocument, profile: PrinterProfile) {
  if (document.printType === 'z-report' || document.fixedTextSize) return null;
  if (document.testReceiptDesign) return normalizeReceiptDesign(document.testReceiptDesign);
  return loadReceiptDesign(document.restaurantId, document.kind, profile);
}

/** A job is bound to its printer, not to its paper: settings changed since it was stored apply. */
async function lookOf(document: PrintDocument, bound: PrinterProfile, current = bound): Promise<Look> {
  const design = await designOf(document, bound);
  const chosenSize = document.fixedTextSize ?? design?.legacyTextSize ?? current.textSize ?? bound.textSize;
  const textSize = (document.printType !== 'z-report' && chosenSize) || 'small';
  return {
    profile: { ...bound, width: current.width, cut: current.cut, driver: current.driver, textSize },
    design: design?.legacyTextSize ? null : design,
    textSize,
    avoidSolidBlack: current.avoidSolidBlack ?? bound.avoidSolidBlack ?? false,
    feedLines: current.feedLines ?? bound.feedLines ?? 0,
  };
}

async function withArtwork(document: PrintDocument, { design }: Look) {
  const isBranded = document.kind === 'receipt' || design !== null;
  const { logo = null, resellerLogo = null } = isBranded ? await receiptBranding(document.restaurantId) : {};
  const page = withoutRemoteImages(applyReceiptLogo(applyResellerLogo(document, resellerLogo), logo));
  return { page, hasLogo: logo !== null };
}

const needsRaster = (page: PrintDocument, { design, textSize }: Look) =>
  Boolean(page.rows || design) || textSize !== 'small';

function encodingOf(page: PrintDocument, look: Look, hasLogo: boolean): string {
  const { profile, design, textSize, avoidSolidBlack, feedLines } = look;
  const base = needsRaster(page, look)
    ? `html-receipt-v12-${textSize}-${JSON.stringify(design)}${avoidSolidBlack ? '-no-black' : ''}`
    : 'text-cp858-v1';
  const paper = `-width-${profile.width}-cut-${profile.cut ? 1 : 0}-feed-${feedLines}`;
  return `${base}${hasLogo ? '-custom-logo' : ''}${paper}`;
}

function withJobLabel(rows: ReceiptRow[], label: string): ReceiptRow[] {
  const hasPlace = (row: ReceiptRow) => row.text?.includes(PRINT_JOB_PLACEHOLDER);
  if (!rows.some(hasPlace)) return [...rows, { text: label, center: true }];
  return rows.map((row) =>
    hasPlace(row) ? { ...row, text: row.text?.replace(PRINT_JOB_PLACEHOLDER, label) } : row,
  );
}

async function renderBytes(page: PrintDocument, look: Look, jobId: number): Promise<number[]> {
  const { profile, design, textSize, avoidSolidBlack } = look;
  const label = `Print job: ${jobId}`;
  if (!needsRaster(page, look)) return encodeTicket([...page.lines, label], profile.width, profile.cut);
  const pages = receiptPages(withJobLabel(rowsOf(page), label), design);
  const drawn: number[][] = [];
  for (const rows of pages) {
    const html = printerReceiptHtml(rows, { paperWidth: profile.width, textSize, design, avoidSolidBlack });
    const cut = profile.cut && rows === pages.at(-1);
    const bytes = await requirePrinterModule().renderReceiptHtml(html, profile.width, cut);
    if (bytes.length === 0 || bytes.length > MAX_PAGE_BYTES)
      throw new Error('Ticket exceeds printer payload limit.');
    drawn.push(bytes);
  }
  return ([] as number[]).concat(...drawn);
}

/** `current` is the printer's role row as it is now, where it still has one. */
export async function renderTicket(
  job: PrintJob,
  document: PrintDocument,
  bound: PrinterProfile,
  current?: PrinterProfile,
): Promise<RenderedTicket> {
  const look = await lookOf(document, bound, current);
  const { page, hasLogo } = await withArtwork(document, look);
  const encoding = encodingOf(page, look, hasLogo);

  // The key does not tell one logo from another, so such pages are never reused.
  const isUnchanged = page === document && job.encoding === encoding;
  const bytes: number[] =
    job.bytes && isUnchanged && storedProfile(job.profile)
      ? JSON.parse(job.bytes)
      : withExtraFeed(await renderBytes(page, look, job.id), look.feedLines, look.profile.cut);
  return { profile: look.profile, bytes, encoding };
}
