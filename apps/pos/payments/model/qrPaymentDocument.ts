/*
 * Builds what is printed for a QR payment: the slip to scan, with the unpaid bill attached as its
 * customer copy. What is owed comes from the link that was created, while the items and wording of
 * the bill come from the snapshot held with the pending payment. The image can be read back from a
 * finished slip, so the slip is enough to show the same code again.
 */
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { formatInstant } from '@/lib/zonedTime';
import { fulfillmentWords } from '@/printing/model/documents/fulfillmentWords';
import { receiptDocument } from '@/printing/model/documents/orderDocuments';
import { cleanText, type PrintDocument } from '@/printing/model/documents/printDocument';
import { PRINT_JOB_PLACEHOLDER, rowsIf } from '@/printing/model/receipt/receiptRow';
import type { Tab } from '@/tabs/model/tab';
import { withCustomerName } from '@/tabs/model/tabTitles';
import type { PendingLinkPayment } from './pendingLinkPayment';
import type { QrPaymentLink } from './qrPaymentLink';

function qrPaymentDocument(
  restaurantId: string,
  tab: Tab,
  link: QrPaymentLink,
  dedupKey: string,
): PrintDocument {
  const title = withCustomerName(`${fulfillmentWords[tab.fulfillmentType]} #${tab.tabNumber}`, tab);
  // The link's total, not the tab's: the tab may have come to another amount, and this is what a
  // scan pays.
  const amount = formatMinorCurrency(link.totalAmountMinor, link.currency);
  const placed = formatInstant(link.placedAt, { dateStyle: 'medium', timeStyle: 'short' });
  return {
    restaurantId,
    kind: 'receipt',
    printType: 'qr',
    reference: `QR payment · ${tab.id}`,
    dedupKey,
    lines: [],
    rows: [
      { text: cleanText(link.restaurantName), center: true, bold: true, size: 26, gap: 28 },
      ...rowsIf(link.isTest, { text: 'TEST PAYMENT', center: true, bold: true }),
      { text: cleanText(title), center: true, bold: true, size: 32 },
      { text: amount, center: true, bold: true, paymentAmount: true, gap: 8 },
      { text: 'Scan QR code to pay', center: true, size: 28 },
      { qrImage: link.qrImage, qrModules: link.qrModules },
      { text: `Order placed ${placed}`, center: true, size: 18 },
      { text: `Tab ID: ${tab.id}`, center: true, size: 18 },
      { text: PRINT_JOB_PLACEHOLDER, center: true, size: 18, gap: 18 },
      { icon: 'brand' },
    ],
  };
}

/**
 * Fills in a payment that has not happened so that the ordinary receipt layout can be used: no
 * transaction id, no cash, tip or fee, and a status of unpaid.
 */
function unpaidCopy(payment: PendingLinkPayment, link: QrPaymentLink): PrintDocument {
  const { tab, printSnapshot, payableAmounts, staffName } = payment;
  // The fallbacks apply only to missing amounts. A payable discount of 0 stands even if the tab
  // says 300.
  return receiptDocument(printSnapshot, {
    orderId: tab.deferredOrderId ?? tab.id,
    orderNumber: printSnapshot.tabLabel,
    transactionId: '',
    currency: link.currency,
    chargeAmountMinor: link.totalAmountMinor,
    cashReceivedAmountMinor: 0,
    changeGivenAmountMinor: 0,
    tipAmountMinor: 0,
    taxAmountMinor: payableAmounts?.taxAmountMinor ?? tab.taxAmount,
    discountAmountMinor: payableAmounts?.discountAmountMinor ?? tab.discountAmount,
    serviceChargeAmountMinor: payableAmounts?.serviceChargeAmountMinor ?? tab.serviceChargeAmount,
    totalAmountMinor: link.totalAmountMinor,
    completedAt: link.placedAt,
    staffName,
    paymentMethod: 'QR pay',
    paymentStatus: 'unpaid',
    feeAmountMinor: 0,
  });
}

/** The slip that the customer scans, with the bill that is printed after it. */
export function qrSlipWithCopy(
  payment: PendingLinkPayment,
  link: QrPaymentLink,
  dedupKey: string,
): PrintDocument {
  const slip = qrPaymentDocument(payment.restaurantId, payment.tab, link, dedupKey);
  // The copy needs a key of its own beside the slip's: "k1" gives "k1:customer".
  return { ...slip, customerCopy: { ...unpaidCopy(payment, link), dedupKey: `${dedupKey}:customer` } };
}

/**
 * Null when there is no slip, when it has no rows, or when none of them holds an image.
 */
export const qrImageOf = (slip?: PrintDocument): string | null =>
  slip?.rows?.find((row) => row.qrImage)?.qrImage ?? null;
