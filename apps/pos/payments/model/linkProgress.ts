import { isPrinterMissing } from '@/printing/model/jobs/printJob';
import type { LinkDelivery } from './pendingLinkPayment';

/** What the backend knows of a link. The first three only ever turn on. */
export type PaymentLinkLiveStatus = { sent: boolean; opened: boolean; paid: boolean; connected: boolean };

/** How far a pending payment has got. */
export type LinkProgress = {
  delivery: LinkDelivery;
  phone: string;
  live: PaymentLinkLiveStatus;
  /** Being delivered, or handed back to a checkout. */
  busy: boolean;
  /** The tab has come to another amount since, which this link cannot pay. */
  outdated: boolean;
  /** This device has sent the message or printed the slip. */
  sent: boolean;
  qrImage: string | null;
  /** The latest problem; empty when there is none. */
  error: string;
};

export type LinkStep = { title: string; subtitle: string; state: 'completed' | 'in progress' | 'pending' };

export const lacksPrinter = ({ delivery, error }: LinkProgress): boolean =>
  delivery === 'qr' && isPrinterMissing(error);

/** The word on the payment's pill. */
export function linkStatusText({ delivery, live, busy, error, outdated }: LinkProgress) {
  if (live.paid) return 'Paid';
  if (error || outdated) return 'Needs attention';
  if (busy) return delivery === 'qr' ? 'Printing' : 'Sending';
  if (!live.connected) return 'Reconnecting';
  if (live.opened) return 'Opened';
  return delivery === 'qr' ? 'Printed' : 'Sent';
}

function qrTitle({ error, busy, sent, qrImage }: LinkProgress): string {
  if (error) return 'QR printing needs attention';
  if (busy && !qrImage) return 'Preparing QR code';
  return sent && !busy ? 'QR code printed' : 'QR code sent to printer';
}

export function linkTitle(progress: LinkProgress): string {
  const { delivery, live, error, busy } = progress;
  if (live.paid) return 'Payment successful';
  if (progress.outdated) return 'This order has changed';
  if (delivery === 'qr') return qrTitle(progress);
  if (error) return 'Payment link could not be sent';
  if (busy) return 'Sending payment link';
  return live.opened ? 'Payment link opened' : 'Payment link sent';
}

export function linkSubtitle(progress: LinkProgress): string {
  if (progress.outdated && !progress.live.paid) return 'Change the payment method to charge its new total.';
  if (lacksPrinter(progress)) return 'No printer is connected';
  if (progress.delivery === 'qr') return 'Wait for customer to scan the QR code to pay.';
  return progress.live.opened ? 'Customer opened the payment link' : `to ${progress.phone}`;
}

export function linkSteps({ delivery, phone, live, sent }: LinkProgress): [LinkStep, LinkStep, LinkStep] {
  const isQr = delivery === 'qr';
  // The backend calls a QR link sent once it exists, which says nothing of the slip.
  const isDelivered = sent || (!isQr && live.sent);
  const completed = [isDelivered, live.opened, live.paid].lastIndexOf(true) + 1;
  const step = (index: number, title: string, subtitle: string): LinkStep => {
    const unfinished = index === completed ? 'in progress' : 'pending';
    return { title, subtitle, state: index < completed ? 'completed' : unfinished };
  };
  return [
    isQr
      ? step(0, sent ? 'QR code printed' : 'QR code sent to printer', 'Scan the QR code to pay')
      : step(0, 'Payment link sent', `to ${phone}`),
    step(1, 'Payment link opened', 'Customer opened the payment link'),
    step(2, 'Payment link paid', 'Payment successful'),
  ];
}
