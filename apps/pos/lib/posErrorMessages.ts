import { errorMessage } from './errors';

export const usbPermissionNotice =
  'USB printer access is needed. Jobs are saved. Open Settings → Printing and retry once to approve access.';

const USB_NOT_SENT_TEXT =
  'Printer connection unavailable. Nothing was sent. Check the USB connection before trying again.';

const CONNECTION_FAILURE =
  /connection unavailable|internet connection|load failed|fetch failed|failed to fetch|network request failed|networkerror|unknownhostexception|unable to resolve host|no address associated|enotfound|econnreset|econnrefused|timed? out|timeout|socketexception|aborterror/i;
const BLUETOOTH_FAILURE =
  /KorvelUsbPrinter\.connectBluetooth|Could not connect to the Bluetooth serial printer|Could not reconnect to the Bluetooth printer/;
const PRINTER_TIMEOUT = /printer.*(timed out|timeout)|(timed out|timeout).*printer/i;
const TECHNICAL_ORIGIN =
  /supabase|postgrest|postgres|vercel|java\.[\w.]*exception|https?:\/\/|PGRST\d+|SQLSTATE|relation .* does not exist/i;

export function isConnectionError(error: unknown): boolean {
  // The printer's connection is not the internet's, whatever the wording.
  return CONNECTION_FAILURE.test(errorMessage(error).replace(USB_NOT_SENT_TEXT, ''));
}

export function isUsbPermissionRequired(text: string): boolean {
  return ['[USB_PERMISSION_REQUIRED]', "Accept Android's USB permission prompt", usbPermissionNotice].some(
    (marker) => text.includes(marker),
  );
}

/** The text that staff see for a raw failure. Applying it to its own result changes nothing. */
export function customerErrorMessage(text: string): string {
  if (isUsbPermissionRequired(text)) return usbPermissionNotice;
  if (text.includes('[USB_NOT_SENT]')) return USB_NOT_SENT_TEXT;
  if (text.includes('[USB_OUTCOME_UNKNOWN]')) {
    return 'USB printing was interrupted. Check the paper before creating a reprint.';
  }
  if (BLUETOOTH_FAILURE.test(text)) {
    return 'Bluetooth printer could not connect. Check its power and pairing, and disconnect it from other devices.';
  }
  if (text.includes('[PRINTER_NOT_SENT]')) {
    return customerErrorMessage(text.replace('[PRINTER_NOT_SENT]', '').trim());
  }
  if (PRINTER_TIMEOUT.test(text))
    return 'The printer stopped responding. Check its power, paper and connection.';
  if (isConnectionError(text)) return 'Connection unavailable. Check your internet connection.';
  if (TECHNICAL_ORIGIN.test(text))
    return 'The request could not be completed. Contact support if this continues.';
  return text;
}
