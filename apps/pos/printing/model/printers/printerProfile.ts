import { z } from 'zod';
import { parseJson } from '@/lib/json';
import { receiptTextSizeValues } from '../receipt/receiptLayout';

export const printerRoles = ['receipt', 'kitchen', 'z-report'] as const;
export type PrinterRole = (typeof printerRoles)[number];

/** The kinds of document that a printer can be told to leave out. */
export const printTypeOptions = [
  { value: 'delivery', label: 'Delivery' },
  { value: 'pickup', label: 'Pickup' },
  { value: 'to_go', label: 'Takeaway' },
  { value: 'dine_in', label: 'Dine in' },
  { value: 'quick_tab', label: 'Quick tabs' },
  { value: 'summary', label: 'Table / tab summaries' },
  { value: 'qr', label: 'QR payment slips' },
] as const;

export type ExcludablePrintType = (typeof printTypeOptions)[number]['value'];

const styleId = z.string().regex(/^[0-9a-f]{32}$/);

const profileSchema = z.object({
  /** Missing means USB. */
  transport: z.enum(['usb', 'bluetooth', 'builtin']).optional(),
  /** A Bluetooth printer's MAC address, or "sunmi" for the built-in one. */
  address: z.string().nullish(),
  vendorId: z.int(),
  productId: z.int(),
  serial: z.string().nullable(),
  /** Missing means that it is chosen from the device. */
  driver: z.enum(['escpos', 'sprt', 'epson-tm-m30iii']).optional(),
  width: z.literal([58, 80]),
  cut: z.boolean(),
  /** Prints this role's documents by itself after a payment. */
  autoPrint: z.boolean(),
  /** Missing means yes for kitchen tickets and no for customer copies. */
  autoPrintOnline: z.boolean().optional(),
  drawerAutoOpen: z.boolean().optional(),
  drawerPin: z.literal([2, 5]).optional(),
  avoidSolidBlack: z.boolean().optional(),
  feedLines: z.int().min(0).max(8).optional(),
  enabled: z.boolean().optional(),
  excludedPrintTypes: z.array(z.enum(printTypeOptions.map(({ value }) => value))).optional(),
  textSize: z.enum(receiptTextSizeValues).optional(),
  receiptStyleIds: z.strictObject({ kitchen: styleId.optional(), receipt: styleId.optional() }).optional(),
  receiptStyleMigrationVersion: z.unknown().optional(),
});

/** One printer's settings, as stored in its role rows, its saved printer and each of its jobs. */
export type PrinterProfile = z.infer<typeof profileSchema>;
export type PrinterDriver = NonNullable<PrinterProfile['driver']>;

function fitsItsTransport({ transport, address, driver }: PrinterProfile): boolean {
  if (transport === 'bluetooth') return /^[0-9A-F]{2}(:[0-9A-F]{2}){5}$/.test(address ?? '');
  if (driver === 'epson-tm-m30iii') return false;
  return transport !== 'builtin' || (address === 'sunmi' && driver !== 'sprt');
}

export function isPrinterProfile(value: unknown): value is PrinterProfile {
  const parsed = profileSchema.safeParse(value);
  return parsed.success && fitsItsTransport(parsed.data);
}

export function assertPrinterProfile(profile: PrinterProfile): void {
  if (!isPrinterProfile(profile)) throw new Error('Printer identity is unavailable.');
}

/** The profile in a stored JSON text, or null when there is no valid one. */
export function storedProfile(text: string | null): PrinterProfile | null {
  const value = parseJson(text);
  return isPrinterProfile(value) ? value : null;
}

type Identified = Pick<PrinterProfile, 'transport' | 'address' | 'vendorId' | 'productId' | 'serial'>;

/** Names one physical printer across its roles, jobs and notices. The text is part of stored keys. */
type PrinterIdentity = string;

export function printerProfileIdentity({
  transport,
  address,
  vendorId,
  productId,
  serial,
}: Identified): PrinterIdentity {
  const isAddressed = transport === 'builtin' || transport === 'bluetooth';
  return JSON.stringify(isAddressed ? [transport, address] : [vendorId, productId, serial ?? null]);
}

export function isSamePrinter(a: Identified, b: Identified | null): boolean {
  return b !== null && printerProfileIdentity(a) === printerProfileIdentity(b);
}

/** A printer that was found and named on this device. */
export type SavedPrinter = { id: PrinterIdentity; name: string; profile: PrinterProfile };
