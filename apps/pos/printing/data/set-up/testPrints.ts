/*
 * Prints diagnostic pages and samples on one chosen printer and answers a sentence that tells
 * staff what to look for on the paper. The layout and Z-report tests go through the job queue like
 * ordinary documents. The image and full-ticket tests render a page and write it straight to the
 * printer without a job, while the basic text and Bluetooth tests bypass HTML rendering
 * altogether. `runTestPrint` wraps whichever test it is given, settling Bluetooth permission
 * before the test touches the printer. Design proofs take the queue route too, but count only a
 * sent job as success.
 */
import { errorMessage } from '@/lib/errors';
import type { Restaurant } from '@/session/model/account';
import type { DocumentKind, PrintDocument } from '../../model/documents/printDocument';
import { jobStatus } from '../../model/jobs/jobStatus';
import { LF } from '../../model/printers/escPos';
import { type PrinterDevice, printerDriver } from '../../model/printers/printerDevice';
import type { PrinterProfile, SavedPrinter } from '../../model/printers/printerProfile';
import { replyText, statusSentence } from '../../model/printers/printerStatus';
import { testTicket } from '../../model/printers/textTickets';
import type { ReceiptDesign } from '../../model/receipt/receiptDesign';
import { receiptHtml } from '../../model/receipt/receiptHtml';
import type { ReceiptRow } from '../../model/receipt/receiptRow';
import { receiptSample, rowsWithoutJob } from '../../model/samples/receiptSample';
import { zReportSample } from '../../model/samples/zReportSample';
import { enqueueDocument } from '../jobs/enqueue';
import { requirePrinterModule, usb } from '../printers/nativePrinter';
import { reachPrinter } from '../printers/printerAccess';
import { assertDiagnosticDelivered, recordBasicTextTest } from '../printers/printerChecks';
import { runPrinterOperation } from '../printers/printerQueues';
import { savedPrinters } from '../printers/savedPrinterStore';
import { writeToPrinter } from '../printers/writeToPrinter';
import { sendJob } from '../sender/sendJob';
import { loadReceiptDesign } from '../settings/receiptStyles';
import { requestBluetoothAccess } from './bluetoothPrinterAccess';

type Subject = { restaurant: Restaurant; kind: DocumentKind; profile: PrinterProfile };

/** Answers what staff should look for on the paper. */
export type TestPrint = (subject: Subject) => Promise<string>;

/**
 * Serves both as the refusal handed to `reachPrinter` and as the text by which `writePage`
 * recognises that refusal, so the two uses must stay identical.
 */
const ACCESS_REFUSED = 'USB access was not granted.';
/**
 * Eight line feeds that move the page out of the printer, since these pages end without a cut.
 */
const TEAR_OFF_FEED = Array<number>(8).fill(LF);

const log = (event: string, detail = '') => console.info(`[PrinterDiagnostic] ${event}`, detail);

/**
 * Only 'kitchen' gives the kitchen form of the sample; every other kind shares the same one.
 */
function sampleOf({ id, name, friendlyId }: Restaurant, kind: DocumentKind): PrintDocument {
  return receiptSample(id, name, kind === 'kitchen', friendlyId);
}

/** On this printer, whatever its roles. */
async function sendThroughQueue(document: PrintDocument, profile: PrinterProfile) {
  // The job has to be stored first, because `sendJob` is given only its id and the restaurant's.
  const job = await enqueueDocument(document, profile);
  return sendJob(document.restaurantId, job.id);
}

/** Writes a page without a job, a cut or black areas, and answers `report` of the number of bytes sent. */
function writePage(
  profile: PrinterProfile,
  rows: ReceiptRow[],
  design: ReceiptDesign | null,
  report: (bytesSent: number) => string,
) {
  // Reaching, rendering and writing form one printer operation, so the device found here is the
  // one written to.
  return runPrinterOperation(profile, async () => {
    const device = await reachPrinter(profile, { refusal: () => ACCESS_REFUSED }).catch((error: unknown) => {
      // Only the refusal is swallowed, which leaves `device` undefined and becomes an ordinary
      // answer on the next step. Any other error still rejects.
      if (errorMessage(error) !== ACCESS_REFUSED) throw error;
    });
    if (!device) return ACCESS_REFUSED;
    const { width, textSize } = profile;
    const html = receiptHtml(rows, { paperWidth: width, textSize, design, avoidSolidBlack: true });
    // The feeds are part of `bytes`, so the reported count includes them: 5,000 rendered bytes are
    // reported as 5,008.
    const bytes = (await requirePrinterModule().renderReceiptHtml(html, width, false)).concat(TEAR_OFF_FEED);
    // Comes before the report, so a write that fails this check never yields a "sent" sentence.
    assertDiagnosticDelivered(await writeToPrinter(profile, device.id, bytes), bytes);
    return report(bytes.length);
  });
}

export const testLayout: TestPrint = async ({ restaurant, kind, profile }) =>
  jobStatus(await sendThroughQueue(sampleOf(restaurant, kind), profile));

export const testZReport: TestPrint = async ({ restaurant, profile }) =>
  jobStatus(await sendThroughQueue(zReportSample(restaurant.id, restaurant.name), profile));

export const testImage: TestPrint = ({ profile }) => {
  // Makes 22 rows: a heading, lines numbered 1 to 20, and an end marker. The numbers show where a
  // page broke off.
  const rows = [
    { text: 'KORVEL IMAGE TEST', bold: true },
    ...Array.from({ length: 20 }, (_, index) => ({ text: `Image line ${index + 1} of 20` })),
    { text: 'END OF IMAGE TEST', bold: true },
  ];
  const report = (bytesSent: number) =>
    `Image diagnostic sent (${bytesSent} bytes). Check for END OF IMAGE TEST. No black bars or cutter command.`;
  return writePage(profile, rows, null, report);
};

export const testFullTicket: TestPrint = async ({ restaurant, profile }) => {
  // The kitchen sample is used whatever kind the subject names, and the end marker is flagged to
  // come after the footer.
  const rows = [
    ...rowsWithoutJob(sampleOf(restaurant, 'kitchen')),
    { text: 'END OF FULL TICKET TEST', bold: true, afterFooter: true },
  ];
  const report = (bytesSent: number) =>
    `Full ticket diagnostic sent (${bytesSent} bytes). Check for END OF FULL TICKET TEST. Black backgrounds and cutting are disabled for this test.`;
  // The design is loaded before `writePage` is called, so this read does not occupy the printer
  // operation.
  return writePage(profile, rows, await loadReceiptDesign(restaurant.id, 'kitchen', profile), report);
};

export const testBluetoothCompatibility: TestPrint = ({ profile }) =>
  runPrinterOperation(profile, async () => {
    if (profile.transport !== 'bluetooth') throw new Error('Select a Bluetooth printer for this test.');
    // Covers both a device without the native module and a build whose module lacks this call.
    if (!usb?.bluetoothCompatibilityTest) throw new Error('Install the updated Android build for this test.');
    const answer = await usb.bluetoothCompatibilityTest(profile.address ?? '');
    log('compatibility result', JSON.stringify(answer));
    return `Compatibility test sent (${answer.bytesSent} bytes). Status reply: ${replyText(answer.status.bytes)}. Check for END OF COMPATIBILITY TEST on paper. The test connection is now closed.`;
  });

/** Only a plain Bluetooth link can be asked: the makers' drivers keep theirs to themselves. */
async function askStatus(profile: PrinterProfile, device?: PrinterDevice): Promise<string> {
  // Both conditions must hold: a Bluetooth printer with any driver other than 'escpos' is not
  // asked, and the answer is then an empty string.
  const isPlainLink = profile.transport === 'bluetooth' && printerDriver(profile, device) === 'escpos';
  if (!isPlainLink || !usb?.bluetoothStatus) return '';
  const reply = await usb.bluetoothStatus(profile.address ?? '');
  log('Bluetooth status', JSON.stringify(reply));
  // The leading space lets the caller append the sentence directly after its own full stop.
  return ` ${statusSentence(reply.bytes)}`;
}

export const testBasicText: TestPrint = async ({ restaurant, kind, profile }) => {
  // The current time in base 36 labels the ticket, so printouts of separate runs can be told
  // apart.
  const bytes = testTicket(`basic-${Date.now().toString(36)}`);
  // Declared outside the callback because the status question after the print needs the device
  // that the callback reached.
  let device: PrinterDevice | undefined;
  const { bytesSent } = await recordBasicTextTest(restaurant.id, kind, profile, bytes, async () => {
    // Unlike in `writePage`, a refusal is not caught here, so it rejects inside the recorded test.
    device = await reachPrinter(profile, { refusal: () => 'USB access was not granted. Nothing sent.' });
    return writeToPrinter(profile, device.id, bytes);
  });
  // Asked in a separate operation, once the text has been written and recorded.
  const status = await runPrinterOperation(profile, () => askStatus(profile, device));
  return `Basic ASCII diagnostic sent (${bytesSent} bytes).${status} Check the paper.`;
};

export async function runTestPrint(title: string, test: TestPrint, subject: Subject): Promise<string> {
  // A profile without a transport counts as USB and so skips the Bluetooth permission request.
  const { transport = 'usb' } = subject.profile;
  log('selected', `${title} (${transport})`);
  try {
    if (transport === 'bluetooth') await requestBluetoothAccess();
    log('permission ready');
    const result = await test(subject);
    log('completed');
    return result;
  } catch (error) {
    console.warn('[PrinterDiagnostic] failed', errorMessage(error));
    // Rethrown after logging, so the caller still learns of the failure.
    throw error;
  }
}

/** Prints the sample in a design that has not been saved, and answers the printer that took it. */
export async function printDesignProof(
  restaurant: Restaurant,
  printerId: string,
  kind: DocumentKind,
  design: ReceiptDesign,
): Promise<SavedPrinter> {
  // Called for its check alone; the module it returns is not used here.
  requirePrinterModule('Printing requires a supported POS device.');
  // Looked up afresh by id, so a printer removed in the meantime is reported instead of printed
  // on.
  const printer = (await savedPrinters(restaurant.id)).find(({ id }) => id === printerId);
  if (!printer) throw new Error('Printer is no longer saved.');
  // The design travels inside the document, so the proof needs no saved style.
  const proof = { ...sampleOf(restaurant, kind), testReceiptDesign: design };
  const job = await sendThroughQueue(proof, printer.profile);
  // Every state but 'sent' counts as failure, with the job's own error preferred over the general
  // advice.
  if (job.state !== 'sent') throw new Error(job.error || 'Check Print jobs before retrying.');
  return printer;
}
