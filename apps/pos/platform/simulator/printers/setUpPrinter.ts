import {
  setPrinterOnlineAutomatic,
  setPrinterRole,
  setRoleAutomatic,
} from '@/printing/data/printers/printerRoles';
import { savePrinterDevice } from '@/printing/data/printers/savedPrinterStore';
import { receiptSettingsChanged } from '@/printing/data/settings/receiptSettings';
import {
  type PrinterProfile,
  type PrinterRole,
  printerRoles,
} from '@/printing/model/printers/printerProfile';
import type { PrinterBench } from './printerBench';
import { type PrinterName, printerModels, profileOf } from './printerModels';

export type PrinterSetUp = {
  /** All three unless given. */
  roles?: PrinterRole[];
  /** Customer copies print by themselves, after payments and for online orders. Kitchen tickets always do. */
  automaticReceipts?: boolean;
  /** Such as `{ drawerAutoOpen: true }`. */
  settings?: Partial<PrinterProfile>;
};

/** Plugs a printer in, grants access to it and saves it in the app, as staff would in Settings. */
export async function setUpPrinter(
  bench: PrinterBench,
  restaurantId: string,
  name: PrinterName,
  setUp: PrinterSetUp = {},
) {
  const { roles = printerRoles, automaticReceipts, settings } = setUp;
  bench.plugIn(name, { permitted: true });
  const printer = await savePrinterDevice(restaurantId, printerModels[name].title, {
    ...profileOf(name),
    ...settings,
  });
  for (const role of printerRoles)
    await setPrinterRole(restaurantId, role, printer.profile, roles.includes(role));
  if (automaticReceipts) {
    await setRoleAutomatic(restaurantId, 'receipt', true);
    await setPrinterOnlineAutomatic(restaurantId, 'receipt', printer.profile, true);
  }
  receiptSettingsChanged(restaurantId);
  return printer;
}
