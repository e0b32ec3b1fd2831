import type { PrinterDriver, PrinterProfile } from '@/printing/model/printers/printerProfile';

export type PrinterModel = Pick<PrinterProfile, 'vendorId' | 'productId' | 'serial' | 'width'> & {
  /** What the panel calls it, and the name that it is saved under. */
  title: string;
  /** What the device calls itself. */
  label: string;
  transport: 'usb' | 'bluetooth' | 'builtin';
  address?: string;
  /** The only driver that it answers to. */
  driver: PrinterDriver;
};

const usb = { transport: 'usb', driver: 'escpos', vendorId: 0x1209, productId: 0x8080, width: 80 } as const;
const bluetooth = { transport: 'bluetooth', vendorId: 0, productId: 0, serial: null, width: 58 } as const;

const models = {
  counter: { ...usb, title: 'Counter', label: 'Thermal printer 80', serial: 'C80-0001' },
  kitchen: { ...usb, title: 'Kitchen', label: 'Kitchen printer 80', productId: 0x8081, serial: 'K80-0001' },
  // The same model as the counter's: only the serial tells them apart.
  spare: { ...usb, title: 'Spare', label: 'Thermal printer 80', serial: 'C80-0002' },
  bar: {
    ...usb,
    title: 'Bar',
    label: 'SPRT POS58',
    driver: 'sprt',
    vendorId: 0x0483,
    productId: 0x5720,
    serial: null,
    width: 58,
  },
  mobile: {
    ...bluetooth,
    title: 'Mobile',
    label: 'Mobile printer 58',
    driver: 'escpos',
    address: '02:00:00:00:58:01',
  },
  terrace: {
    ...bluetooth,
    title: 'Terrace',
    label: 'SPRT-P58',
    driver: 'sprt',
    address: '02:00:00:00:58:02',
  },
  pass: {
    ...bluetooth,
    title: 'Pass',
    label: 'TM-m30III_000001',
    driver: 'epson-tm-m30iii',
    address: '02:00:00:00:80:01',
    width: 80,
  },
  builtin: {
    ...bluetooth,
    title: 'Built-in',
    label: 'SUNMI built-in printer',
    driver: 'escpos',
    transport: 'builtin',
    address: 'sunmi',
  },
} satisfies Record<string, PrinterModel>;

export type PrinterName = keyof typeof models;

export const printerModels: Record<PrinterName, PrinterModel> = models;
export const printerNames = Object.keys(models) as PrinterName[];

/** The profile that the app would make of it, with the right paper width. */
export function profileOf(name: PrinterName): PrinterProfile {
  const { transport, address, vendorId, productId, serial, width } = printerModels[name];
  return { transport, address, vendorId, productId, serial, width, cut: true, autoPrint: false };
}

export const writeFaults = {
  none: 'Works',
  stall: 'Stalls halfway, until this is changed',
  'not-sent': 'Refuses the data',
  partial: 'Takes only half',
  interrupted: 'Breaks off halfway',
  timeout: 'Times out',
};

export type PrinterState = {
  /** Plugged in, or switched on and in range. */
  attached: boolean;
  /** USB access was granted, which unplugging takes back, or Bluetooth was paired. */
  permitted: boolean;
  fault: keyof typeof writeFaults;
  paperOut: boolean;
  coverOpen: boolean;
  drawerOpen: boolean;
  /** Android numbers a USB device anew each time it is plugged in. */
  plugCount: number;
};

export type PrinterStates = Record<PrinterName, PrinterState>;

/** A tablet with two printers on its USB hub and three within Bluetooth range, none of them known to it yet. */
export function initialPrinterStates(): PrinterStates {
  const stateOf = (name: PrinterName): PrinterState => ({
    attached: !['spare', 'bar', 'builtin'].includes(name),
    permitted: name === 'builtin',
    fault: 'none',
    paperOut: false,
    coverOpen: false,
    drawerOpen: false,
    plugCount: 0,
  });
  return Object.fromEntries(printerNames.map((name) => [name, stateOf(name)])) as PrinterStates;
}
