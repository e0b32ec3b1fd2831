import { optionalNativeModule } from '@/platform/nativeModules';
import type { PrinterDevice } from '../../model/printers/printerDevice';
import type { PaperWidth } from '../../model/receipt/receiptLayout';

/** A write counts only when its state is "sent" and every byte is accounted for. */
export type PrinterWriteResult = { state: string; bytesSent: number };

/** Four ESC/POS status bytes, or fewer when the printer did not answer. */
export type PrinterStatus = { bytes: number[] };

/**
 * The Android module for USB, Bluetooth and built-in printers. Older builds lack the optional operations.
 *
 * A failure's message tells what became of the bytes: "[USB_NOT_SENT]" when none left, "[USB_OUTCOME_UNKNOWN]"
 * when the write was interrupted, "[USB_PERMISSION_REQUIRED]" when the app has no access to the device.
 * Every call ends within 30 s of the printer's last sign of life, so one that hangs holds up nothing for longer.
 */
export interface KorvelUsbPrinter {
  /** Attached USB devices, paired Bluetooth printers and the built-in printer. */
  list(): Promise<PrinterDevice[]>;
  /** Shows Android's USB permission prompt. */
  requestAccess(deviceId: string): Promise<boolean>;
  permissionDiagnostics?(deviceId: string): Promise<string>;

  /** Rasterises a page. With `cut`, the last four bytes are the cut command. */
  renderReceiptHtml(html: string, width: PaperWidth, cut: boolean): Promise<number[]>;
  /** For a Bluetooth printer, after `connectBluetooth`. */
  write(deviceId: string, bytes: number[]): Promise<PrinterWriteResult>;
  writeSprt?(deviceId: string, bytes: number[]): Promise<PrinterWriteResult>;
  writeEpson?(address: string, bytes: number[]): Promise<PrinterWriteResult>;
  /** The drawer built into the terminal. */
  openDrawer?(): Promise<{ state: string }>;

  /** Its presence marks a build that prints over Bluetooth. */
  listBluetooth?(): Promise<PrinterDevice[]>;
  discoverBluetooth?(): Promise<PrinterDevice[]>;
  /** Settles when Android's pairing ends. */
  pairBluetooth?(address: string): Promise<void>;
  connectBluetooth?(address: string): Promise<boolean>;
  connectSprtBluetooth?(address: string): Promise<boolean>;
  disconnectBluetooth?(address: string): Promise<void>;
  bluetoothStatus?(address: string): Promise<PrinterStatus>;
  /** Prints a test page on a connection of its own, and closes it. */
  bluetoothCompatibilityTest?(address: string): Promise<{ bytesSent: number; status: PrinterStatus }>;
}

/** Null in a build without the module. */
export const usb = optionalNativeModule<KorvelUsbPrinter>('KorvelUsbPrinter');

export function requirePrinterModule(
  missingMessage = 'USB printing requires the Android Korvel native build.',
): KorvelUsbPrinter {
  if (!usb) throw new Error(missingMessage);
  return usb;
}

export function tookEveryByte(result: PrinterWriteResult, bytes: readonly number[]): boolean {
  return result.state === 'sent' && result.bytesSent === bytes.length;
}
