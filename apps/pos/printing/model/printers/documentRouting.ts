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
  const isTicket = document.kind === 'kitchen';
  if (profile.enabled === false) return false;
  if (document.isForTill) {
    // The guest's copy is the till's own affair.
    if (!isTicket) return false;
  } else if (document.onlineOrderId && !(profile.autoPrintOnline ?? isTicket)) return false;
  return !profile.excludedPrintTypes?.some((type) => type === document.printType);
}
