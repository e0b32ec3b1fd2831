import type { PrinterDriver, PrinterProfile, SavedPrinter } from './printerProfile';

/** An attached or discovered device, as the native module reports it. */
export type PrinterDevice = {
  /** Changes when a USB device is plugged in again. For Bluetooth, "bt:" and the address. */
  id: string;
  transport?: PrinterProfile['transport'];
  vendorId: number;
  productId: number;
  /** Android hides it until the app has access. */
  serial: string | null;
  permitted: boolean;
  /** False for devices that are not printers. */
  supported: boolean;
  address?: string;
  label: string;
  connected?: boolean;
  interfaceClasses?: string;
};

export const bluetoothDeviceId = (address: string) => `bt:${address}`;

export const isUsb = ({ transport = 'usb' }: Pick<PrinterDevice, 'transport'>) => transport === 'usb';

const SPRT_USB_IDS = [
  { vendorId: 0x0483, productId: 0x5720 },
  { vendorId: 0x067b, productId: 0x2305 },
];

const isSameModel = (a: Pick<PrinterDevice, 'vendorId' | 'productId'>, b: PrinterProfile) =>
  a.vendorId === b.vendorId && a.productId === b.productId;

export const isAtAddressOf = (profile: PrinterProfile, device: PrinterDevice) =>
  device.transport === profile.transport && device.address === profile.address;

export function printerDriver(profile: PrinterProfile, device?: PrinterDevice): PrinterDriver {
  if (profile.transport === 'builtin') return 'escpos';
  if (isUsb(profile)) {
    return profile.driver === 'sprt' || SPRT_USB_IDS.some((ids) => isSameModel(ids, profile))
      ? 'sprt'
      : 'escpos';
  }
  if (profile.driver && profile.driver !== 'escpos') return profile.driver;
  const label = device && isAtAddressOf(profile, device) ? device.label : '';
  if (/^SPRT($|[_ -])/i.test(label)) return 'sprt';
  return /^TM-m30III($|[_ -])/i.test(label) ? 'epson-tm-m30iii' : 'escpos';
}

const only = (devices: PrinterDevice[]) => (devices.length === 1 ? devices[0] : undefined);

/** The device, or the sentence that says why there is none. */
function matchPrinter(devices: readonly PrinterDevice[], profile: PrinterProfile): PrinterDevice | string {
  const printers = devices.filter((device) => device.supported);
  if (profile.transport === 'builtin') {
    return (
      printers.find((device) => isAtAddressOf(profile, device)) ??
      'SUNMI built-in printer unavailable. Check the printer service and install the latest Android build.'
    );
  }
  if (profile.transport === 'bluetooth') {
    return (
      only(printers.filter((device) => isAtAddressOf(profile, device))) ??
      'Bluetooth printer unavailable. Check Bluetooth permission, power and Android pairing.'
    );
  }
  const candidates = printers.filter((device) => isUsb(device) && isSameModel(device, profile));
  if (candidates.length === 0) return 'Assigned printer is disconnected. Reconnect it and retry.';
  const match = only(candidates.filter((device) => !profile.serial || device.serial === profile.serial));
  // Without access its serial cannot be read: callers compare it once access is granted.
  const unread = only(candidates)?.permitted === false ? candidates[0] : undefined;
  return match ?? unread ?? 'Printer identity is ambiguous or changed. Reassign it in Settings.';
}

/** The one device that the profile names. It never guesses between two. */
export function selectPrinter(devices: readonly PrinterDevice[], profile: PrinterProfile): PrinterDevice {
  const match = matchPrinter(devices, profile);
  if (typeof match === 'string') throw new Error(match);
  return match;
}

/**
 * The devices that have to show their serials before the profile's can be told from others of its model. After a hub
 * was without power, that is all of them.
 */
export function unreadTwins(devices: readonly PrinterDevice[], profile: PrinterProfile): PrinterDevice[] {
  const twins = devices.filter((device) => device.supported && isUsb(device) && isSameModel(device, profile));
  const isTold = !profile.serial || twins.some(({ serial }) => serial === profile.serial);
  return isTold || twins.length === 1 ? [] : twins.filter(({ permitted }) => !permitted);
}

/** A USB printer counts before access is granted; a paired Bluetooth one only while its link is open. */
export function isPrinterConnected(devices: readonly PrinterDevice[], profile: PrinterProfile): boolean {
  const match = matchPrinter(devices, profile);
  return typeof match !== 'string' && (profile.transport !== 'bluetooth' || match.connected === true);
}

export function hasOtherSerial(device: PrinterDevice, profile: PrinterProfile): boolean {
  return Boolean(profile.serial) && device.serial !== profile.serial;
}

/** The devices that may be offered as new printers. */
export function discoverablePrinters(devices: readonly PrinterDevice[], saved: readonly SavedPrinter[]) {
  const taken = new Set(saved.map(({ profile }) => matchPrinter(devices, profile)));
  return devices.filter((device) => device.supported && !taken.has(device));
}
