import { errorMessage } from './errors';

export const usbPermissionNotice =
  'USB printer access is needed. Jobs are saved. Open Settings → Printing and retry once to approve access.';

const OFFLINE_TEXT = 'Connection unavailable. Check your internet connection.';

/** The app's own words that would pass for raw ones. The last is followed by advice. */
const REWORDED = [usbPermissionNotice, OFFLINE_TEXT, 'Connection unavailable. '];

const CONNECTION_FAILURE =
  /connection unavailable|internet connection|load failed|fetch failed|failed to fetch|network request failed|networkerror|unknownhostexception|unable to resolve host|no address associated|enotfound|econnreset|econnrefused|timed? out|timeout|socketexception|aborterror/i;
const BLUETOOTH_FAILURE =
  /KorvelUsbPrinter\.connectBluetooth|Could not connect to the Bluetooth serial printer|Could not reconnect to the Bluetooth printer/;
const PRINTER_TIMEOUT = /printer.*(timed out|timeout)|(timed out|timeout).*printer/i;
/** What Expo puts before the message of a native module. */
const NATIVE_CALL = /Call to function '[\w.]+' has been rejected\.\s*→ Caused by: /;
const TECHNICAL_ORIGIN =
  /supabase|postgrest|postgres|vercel|java\.[\w.]*exception|https?:\/\/|PGRST\d+|SQLSTATE|relation .* does not exist/i;

export const isConnectionError = (error: unknown): boolean => CONNECTION_FAILURE.test(errorMessage(error));

/** The guests have paid, been cleared or joined others since the screen last showed them. */
export const isTableEnded = (error: unknown): boolean =>
  /^This table session is no longer active\.?$/.test(errorMessage(error));

export function isUsbPermissionRequired(text: string): boolean {
  return ['[USB_PERMISSION_REQUIRED]', "Accept Android's USB permission prompt", usbPermissionNotice].some(
    (marker) => text.includes(marker),
  );
}

/** The text that staff see for a raw failure. What was reworded before stands, with any advice around it. */
export function customerErrorMessage(text: string): string {
  const raw = REWORDED.reduce((rest, sentence) => rest.replaceAll(sentence, ''), text);
  if (isUsbPermissionRequired(raw)) return usbPermissionNotice;
  if (raw.includes('[USB_NOT_SENT]'))
    return 'The printer takes no data. Check its paper, its cover and its cable.';
  if (raw.includes('[USB_OUTCOME_UNKNOWN]')) {
    return 'USB printing was interrupted. Check the paper before creating a reprint.';
  }
  if (BLUETOOTH_FAILURE.test(raw)) {
    return 'Bluetooth printer could not connect. Check its power and pairing, and disconnect it from other devices.';
  }
  if (raw.includes('[PRINTER_NOT_SENT]')) {
    return customerErrorMessage(text.replace('[PRINTER_NOT_SENT]', '').trim());
  }
  if (PRINTER_TIMEOUT.test(raw))
    return 'The printer stopped responding. Check its power, paper and connection.';
  if (isConnectionError(raw)) return OFFLINE_TEXT;
  if (TECHNICAL_ORIGIN.test(raw))
    return 'The request could not be completed. Contact support if this continues.';
  return text.replace(NATIVE_CALL, '');
}

/** A failure as a finished sentence. Put advice beside this: beside the raw text, it would be reworded away with it. */
export function problemSentence(error: unknown, fallback: string): string {
  return customerErrorMessage(errorMessage(error, fallback)).replace(/[^.!?…]$/, '$&.');
}
