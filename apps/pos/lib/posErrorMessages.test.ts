import { expect, it } from 'vitest';
import {
  customerErrorMessage,
  isConnectionError,
  problemSentence,
  usbPermissionNotice,
} from './posErrorMessages';

const OFFLINE = 'Connection unavailable. Check your internet connection.';
const SUPPORT = 'The request could not be completed. Contact support if this continues.';

it.each([
  ["Accept Android's USB permission prompt, then retry", usbPermissionNotice],
  ['[USB_NOT_SENT] claim failed', expect.stringMatching(/^The printer takes no data\. Check its paper/)],
  ['[USB_OUTCOME_UNKNOWN] timed out', expect.stringMatching(/^USB printing was interrupted/)],
  [
    '[PRINTER_NOT_SENT] KorvelUsbPrinter.connectBluetooth rejected',
    expect.stringMatching(/^Bluetooth printer/),
  ],
  ['[PRINTER_NOT_SENT] The printer timed out', expect.stringMatching(/^The printer stopped responding/)],
  ['[PRINTER_NOT_SENT] Out of paper.', 'Out of paper.'],
  [
    "Call to function 'KorvelUsbPrinter.pairBluetooth' has been rejected.\n→ Caused by: Pairing was cancelled.",
    'Pairing was cancelled.',
  ],
  ['fetch failed for https://example.test', OFFLINE],
  ['relation "tabs" does not exist', SUPPORT],
  ['java.lang.IllegalStateException', SUPPORT],
  ['POS request cancelled.', 'POS request cancelled.'],
])('rewords "%s" once, however often it passes the rules', (raw, shown) => {
  const once = customerErrorMessage(raw);
  expect(once).toEqual(shown);
  expect(customerErrorMessage(once)).toBe(once);
});

it.each([
  ['Failed to fetch', OFFLINE],
  ['POS connection timed out. Check your connection and retry.', OFFLINE],
  ['[USB_PERMISSION_REQUIRED]', usbPermissionNotice],
  ['PGRST202', SUPPORT],
  ['Out of paper', 'Out of paper.'],
  [
    'Connection unavailable. Your ticket is still open.',
    'Connection unavailable. Your ticket is still open.',
  ],
])('keeps the advice around "%s"', (raw, shown) => {
  const advised = (problem: string) => `Payment completed. ${problem} Do not repeat payment.`;
  expect(customerErrorMessage(advised(problemSentence(raw, '')))).toBe(advised(shown));
});

it.each([
  [new TypeError('Network request failed'), true],
  [{ message: 'Refresh TIMED OUT' }, true],
  [customerErrorMessage('[USB_NOT_SENT]'), false],
  [new Error('This tab is closed.'), false],
  [504, false],
  [undefined, false],
])('tells whether %s is the connection failing', (error, expected) => {
  expect(isConnectionError(error)).toBe(expected);
});
