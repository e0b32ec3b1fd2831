import { errorMessage } from '@/lib/errors';
import { NOT_SENT_MARKER } from '../../model/jobs/printJob';
import {
  bluetoothDeviceId,
  isAtAddressOf,
  type PrinterDevice,
  printerDriver,
} from '../../model/printers/printerDevice';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { type PrinterWriteResult, requirePrinterModule, usb } from './nativePrinter';

const NEEDS_SPRT_BUILD = 'Install the updated Android build for SPRT SDK printing.';
const NEEDS_BLUETOOTH_BUILD = 'Install the updated Android build for Bluetooth printing.';

type Write = (bytes: number[]) => Promise<PrinterWriteResult>;

async function prepareWrite(profile: PrinterProfile, deviceId: string): Promise<Write> {
  const native = requirePrinterModule('Printing requires the Android Korvel native build.');
  const isBluetooth = profile.transport === 'bluetooth';
  const address = (isBluetooth && profile.address) || '';
  const device = isBluetooth ? (await native.list()).find((each) => isAtAddressOf(profile, each)) : undefined;
  const driver = printerDriver(profile, device);

  if (driver === 'sprt') {
    if (!native.writeSprt) throw new Error(NEEDS_SPRT_BUILD);
    if (isBluetooth && deviceId !== bluetoothDeviceId(address)) {
      throw new Error('SPRT printer identity changed. Select the printer again.');
    }
    return native.writeSprt.bind(native, deviceId);
  }
  if (driver === 'epson-tm-m30iii') {
    if (!address) throw new Error('The Epson SDK driver requires a Bluetooth printer.');
    if (!native.writeEpson) throw new Error('Install the updated Android build for Epson SDK printing.');
    return native.writeEpson.bind(native, address);
  }
  if (isBluetooth) {
    if (!address || !native.connectBluetooth) throw new Error(NEEDS_BLUETOOTH_BUILD);
    if (!(await native.connectBluetooth(address))) {
      throw new Error('Could not reconnect to the Bluetooth printer. Check its power and try again.');
    }
  }
  return native.write.bind(native, deviceId);
}

/** Writes through the profile's driver. A failure before the first byte is marked as safe to retry. */
export async function writeToPrinter(profile: PrinterProfile, deviceId: string, bytes: number[]) {
  const write = await prepareWrite(profile, deviceId).catch((error: unknown) => {
    throw new Error(`${NOT_SENT_MARKER} ${errorMessage(error, 'Printer connection unavailable.')}`);
  });
  return write(bytes);
}

/** Opens the Bluetooth connection that the profile's driver needs. */
export async function connectPrinterBluetooth(profile: PrinterProfile, device?: PrinterDevice) {
  if (!usb || profile.transport !== 'bluetooth' || !profile.address)
    throw new Error('Bluetooth printer unavailable.');
  if (printerDriver(profile, device) === 'sprt') {
    if (!usb.connectSprtBluetooth) throw new Error(NEEDS_SPRT_BUILD);
    return usb.connectSprtBluetooth(profile.address);
  }
  if (!usb.connectBluetooth) throw new Error(NEEDS_BLUETOOTH_BUILD);
  return usb.connectBluetooth(profile.address);
}
