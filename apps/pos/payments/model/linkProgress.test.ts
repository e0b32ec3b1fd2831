/*
 * Pins down the wording and the count of completed steps that the model derives from a payment's
 * progress, and above all which state wins when several hold at once.
 */
import { expect, it } from 'vitest';
import {
  type LinkProgress,
  linkStatusText,
  linkSteps,
  linkSubtitle,
  linkTitle,
  type PaymentLinkLiveStatus,
} from './linkProgress';

type Change = Partial<Omit<LinkProgress, 'live'>> & { live?: Partial<PaymentLinkLiveStatus> };

/**
 * The live flags are merged on their own, after the rest, so a case that names one of them keeps
 * the defaults of the other three.
 */
const progress = ({ live, ...change }: Change): LinkProgress => ({
  delivery: 'sms',
  phone: '+447700900123',
  busy: false,
  outdated: false,
  sent: false,
  qrImage: null,
  error: '',
  ...change,
  live: { sent: false, opened: false, paid: false, connected: true, ...live },
});

// Paid outranks an error, and an error outranks busy. An opened link counts two steps though
// nothing says it was sent, since the last true flag decides. For a QR payment live.sent completes
// nothing.
it.each<[Change, string, string, number]>([
  [{ busy: true }, 'Sending', 'Sending payment link', 0],
  [{ busy: true, live: { sent: true } }, 'Sending', 'Sending payment link', 1],
  [{ sent: true, live: { connected: false } }, 'Reconnecting', 'Payment link sent', 1],
  [{ live: { opened: true } }, 'Opened', 'Payment link opened', 2],
  [{ sent: true, outdated: true }, 'Needs attention', 'This order has changed', 1],
  [{ error: 'Refused.' }, 'Needs attention', 'Payment link could not be sent', 0],
  [{ error: 'Refused.', live: { paid: true } }, 'Paid', 'Payment successful', 3],
  [{ delivery: 'qr', busy: true, live: { sent: true } }, 'Printing', 'Preparing QR code', 0],
  [{ delivery: 'qr', busy: true, qrImage: 'png' }, 'Printing', 'QR code sent to printer', 0],
  [{ delivery: 'qr', sent: true }, 'Printed', 'QR code printed', 1],
])('%j reads "%s", "%s", with %i steps done', (change, status, title, done) => {
  const link = progress(change);
  const completed = linkSteps(link).filter(({ state }) => state === 'completed');
  expect([linkStatusText(link), linkTitle(link), completed.length]).toEqual([status, title, done]);
});

it('tells a missing printer from other faults', () => {
  const subtitleOf = (error: string) => linkSubtitle(progress({ delivery: 'qr', error }));
  // The known fault is recognised inside a longer message.
  expect(subtitleOf('Print job 4: Assign a receipt printer in Settings.')).toBe('No printer is connected');
  expect(subtitleOf('The QR payment could not be created.')).toContain('Wait for customer');
});
