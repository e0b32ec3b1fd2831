import { isUsb, type PrinterDevice } from './printerDevice';
import type { PrinterProfile } from './printerProfile';

type Connection = PrinterProfile | PrinterDevice;

const usbIds = ({ vendorId, productId }: Connection, digits = 0) =>
  [vendorId, productId].map((id) => id.toString(16).padStart(digits, '0')).join(':');

/** How a printer is connected, in one line. */
export function connectionLine(printer: Connection): string {
  if (printer.transport === 'builtin') return 'Built-in · SUNMI';
  if (printer.transport === 'bluetooth') return `Bluetooth · ${printer.address}`;
  return [`USB ${usbIds(printer, 4)}`, printer.serial].filter(Boolean).join(' · ');
}

/** The same with no more than it takes to tell two USB printers apart. */
export function shortConnectionLine(printer: Connection): string {
  return isUsb(printer) ? `USB · ${printer.serial || usbIds(printer)}` : connectionLine(printer);
}
