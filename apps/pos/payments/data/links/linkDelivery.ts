import { unusedDedupKey } from '@/printing/data/jobs/jobRows';
import { printDocument, printReceiptCopy } from '@/printing/data/printDocuments';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { jobStatus } from '@/printing/model/jobs/jobStatus';
import { isDelivered } from '@/printing/model/jobs/printJob';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { qrImageOf, qrSlipWithCopy } from '../../model/qrPaymentDocument';
import { createPosQrPaymentLink, sendPosPaymentLink } from '../posPayments';
import { loadPendingLinks, updatePendingLink } from './pendingLinkStore';

type ShowQrImage = (qrImage: string | null) => void;

/** Stored before it is printed, so that a retry or a restart prints this same slip. */
async function createSlip(payment: PendingLinkPayment, showQrImage: ShowQrImage): Promise<PrintDocument> {
  const { restaurantId, tab, printSnapshot } = payment;
  const link = await createPosQrPaymentLink(tab.id, printSnapshot.isTest, payment.totalAmountMinor);
  showQrImage(link.qrImage);
  // A tab has one link, so a QR payment that was given up has used this one's key.
  const dedupKey = await unusedDedupKey(restaurantId, `qr-pay:${tab.id}:${link.url}`);
  const qrDocument = qrSlipWithCopy(payment, link, dedupKey);
  await updatePendingLink(restaurantId, tab.id, { qrDocument });
  return qrDocument;
}

/** Prints what has not printed yet, even if staff cancelled its job when the printer was away. */
async function printOnce(document: PrintDocument) {
  const result = await printDocument(document);
  return result.state === 'cancelled' ? printReceiptCopy(document) : result;
}

async function printSlip(payment: PendingLinkPayment, showQrImage: ShowQrImage): Promise<void> {
  const { restaurantId, tab } = payment;
  const stored = (await loadPendingLinks(restaurantId)).find((each) => each.tab.id === tab.id);
  const slip = stored?.qrDocument ?? (await createSlip(payment, showQrImage));
  showQrImage(qrImageOf(slip));

  const print = stored?.qrPrinted ? printReceiptCopy : printOnce;
  for (const document of slip.customerCopy ? [slip, slip.customerCopy] : [slip]) {
    const result = await print(document);
    if (!isDelivered(result)) throw new Error(jobStatus(result));
  }
  await updatePendingLink(restaurantId, tab.id, { qrPrinted: true });
}

/** Gets the link to the customer once more: a text message, or a slip with the bill after it. */
export async function deliverLink(payment: PendingLinkPayment, showQrImage: ShowQrImage): Promise<void> {
  if (payment.delivery === 'qr') return printSlip(payment, showQrImage);
  const { tab, phone, printSnapshot, totalAmountMinor } = payment;
  // In the mode it was started in: sent again as a test, a real order would be settled without any money.
  await sendPosPaymentLink(tab.id, phone, printSnapshot.isTest, totalAmountMinor);
}
