import { isAtAddressOf, isUsb, type PrinterDevice, printerDriver } from '../../model/printers/printerDevice';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { requirePrinterModule, usb } from '../printers/nativePrinter';
import { requestPrinterAccess } from '../printers/printerAccess';
import { connectPrinterBluetooth } from '../printers/writeToPrinter';
import {
  pairBluetoothPrinter,
  requestBluetoothAccess,
  requestBluetoothDiscoveryAccess,
} from './bluetoothPrinterAccess';

export type Transport = NonNullable<PrinterProfile['transport']>;

/** "auto" leaves the driver to be chosen from the device's name at each print. */
export const BLUETOOTH_PRINTER_TYPES = [
  { value: 'auto', label: 'Automatic' },
  { value: 'sprt', label: 'SPRT' },
] as const;
export type BluetoothPrinterType = (typeof BLUETOOTH_PRINTER_TYPES)[number]['value'];

export const driverOfType = (type: BluetoothPrinterType) => (type === 'sprt' ? type : undefined);

export async function scanForPrinters(transport: Transport): Promise<PrinterDevice[]> {
  const native = requirePrinterModule('Printer discovery requires the Android Korvel build.');
  if (transport === 'bluetooth') await requestBluetoothDiscoveryAccess();
  // Android counts the terminal's own printer among the Bluetooth devices.
  if (transport === 'builtin') await requestBluetoothAccess();
  const devices = await (transport === 'bluetooth' ? native.discoverBluetooth?.() : native.list());
  return (devices ?? []).filter((device) => (device.transport ?? 'usb') === transport);
}

function newProfile(device: PrinterDevice, driver?: 'sprt'): PrinterProfile {
  const { transport, address, vendorId, productId, serial } = device;
  const addressed = isUsb(device) ? {} : { transport, address };
  return { ...addressed, vendorId, productId, serial, driver, width: 80, cut: true, autoPrint: false };
}

async function openBluetoothLink(profile: PrinterProfile, device?: PrinterDevice) {
  await pairBluetoothPrinter(profile.address ?? '');
  if (!(await connectPrinterBluetooth(profile, device))) {
    throw new Error('Could not connect to the Bluetooth printer. Check its power and try again.');
  }
}

/** Gets access to a device that a scan found, and answers the profile under which it can be saved. */
export async function connectFoundPrinter(found: PrinterDevice, type: BluetoothPrinterType) {
  const native = requirePrinterModule('Native printing is unavailable.');
  const isBluetooth = found.transport === 'bluetooth';
  const first = newProfile(found, isBluetooth ? driverOfType(type) : undefined);
  if (isBluetooth) await openBluetoothLink(first, found);
  else if (!(await requestPrinterAccess(found.id)))
    throw new Error('Allow USB access to connect this printer.');

  // Only now does Android show its serial.
  const device = (await native.list()).find(({ id }) => id === found.id);
  if (!device) throw new Error('Printer disconnected. Scan again.');
  return newProfile(device, printerDriver(first, device) === 'sprt' ? 'sprt' : undefined);
}

/** Nothing for a printer that is not a Bluetooth one. */
export async function endBluetoothLink({ transport, address }: PrinterProfile): Promise<void> {
  if (transport === 'bluetooth' && address) await usb?.disconnectBluetooth?.(address);
}

export async function setBluetoothLink(profile: PrinterProfile, linked: boolean, attached: PrinterDevice[]) {
  if (!usb?.connectBluetooth || !usb.disconnectBluetooth) {
    throw new Error('Install the updated Android build for Bluetooth connections.');
  }
  const device = attached.find((each) => isAtAddressOf(profile, each));
  await (linked ? openBluetoothLink(profile, device) : endBluetoothLink(profile));
}
