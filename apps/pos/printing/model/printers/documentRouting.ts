import type { PrintDocument } from '../documents/printDocument';
import type { PrinterProfile, PrinterRole } from './printerProfile';

/** What decides where a document prints. */
export type RoutedDocument = Pick<PrintDocument, 'restaurantId' | 'kind' | 'printType' | 'onlineOrderId'>;

export function documentRole({ kind, printType }: RoutedDocument): PrinterRole {
  return printType === 'z-report' ? 'z-report' : kind;
}

export function acceptsDocument(profile: PrinterProfile, document: RoutedDocument): boolean {
  if (profile.enabled === false) return false;
  if (document.onlineOrderId && !(profile.autoPrintOnline ?? document.kind === 'kitchen')) return false;
  return !profile.excludedPrintTypes?.some((type) => type === document.printType);
}
