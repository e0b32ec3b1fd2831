import type { PrintDocument } from '../documents/printDocument';
import type { PrinterProfile, PrinterRole } from './printerProfile';

/** What decides where a document prints. */
export type RoutedDocument = Pick<
  PrintDocument,
  'restaurantId' | 'kind' | 'printType' | 'onlineOrderId' | 'isForTill'
>;

export function documentRole({ kind, printType }: RoutedDocument): PrinterRole {
  return printType === 'z-report' ? 'z-report' : kind;
}

export function acceptsDocument(profile: PrinterProfile, document: RoutedDocument): boolean {
  if (profile.enabled === false) return false;
  const isTicket = document.kind === 'kitchen';
  const isOnline = document.onlineOrderId && !(isTicket && document.isForTill);
  if (isOnline && !(profile.autoPrintOnline ?? isTicket)) return false;
  return !profile.excludedPrintTypes?.some((type) => type === document.printType);
}
