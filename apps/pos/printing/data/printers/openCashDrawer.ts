/*
 * Opens cash drawers, either the one built into the terminal or one wired to a printer, which
 * opens on a pulse written to that printer. The profile's transport picks the path, and both run
 * inside the printer's own operation queue. Either path throws unless the command is reported as
 * sent, so success means that the command went out, not that the drawer was seen to open.
 */
import { errorMessage } from '@/lib/errors';
import { drawerPulse } from '../../model/printers/escPos';
import { hasOtherSerial } from '../../model/printers/printerDevice';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { type KorvelUsbPrinter, requirePrinterModule, tookEveryByte } from './nativePrinter';
import { reachPrinter } from './printerAccess';
import { runPrinterOperation } from './printerQueues';
import { savedPrinters } from './savedPrinterStore';
import { writeToPrinter } from './writeToPrinter';

async function openBuiltInDrawer(native: KorvelUsbPrinter, profile: PrinterProfile) {
  if (profile.address !== 'sunmi') throw new Error('Unsupported built-in drawer connection.');
  if (!native.openDrawer) throw new Error('Install the new Android APK for SUNMI drawer control.');
  const { state } = await native.openDrawer();
  if (state !== 'sent') throw new Error('Check the drawer before trying again.');
}

async function pulseWiredDrawer(profile: PrinterProfile) {
  const device = await reachPrinter(profile, {
    refusal: () => 'Allow USB access before opening the drawer.',
  });
  if (hasOtherSerial(device, profile)) throw new Error('Printer identity changed. Reassign it in Settings.');
  const pulse = drawerPulse(profile.drawerPin);
  // A rejected write becomes null and ends in the same error as a short one: for a pulse of 5
  // bytes, 4 sent is a failure. It is not repeated here, because the drawer may have opened all
  // the same.
  const result = await writeToPrinter(profile, device.id, pulse).catch(() => null);
  if (!result || !tookEveryByte(result, pulse)) {
    throw new Error(
      'Drawer command not confirmed. Check the drawer and printer connection before trying again.',
    );
  }
}

export function openCashDrawer(profile: PrinterProfile): Promise<void> {
  return runPrinterOperation(profile, async () => {
    const native = requirePrinterModule('Drawer control requires the Android Korvel app.');
    await (profile.transport === 'builtin' ? openBuiltInDrawer(native, profile) : pulseWiredDrawer(profile));
  });
}

/** Opens every drawer that is set to open for cash. Fails with one line for each that did not. */
export async function openCashDrawersForCharge(restaurantId: string): Promise<void> {
  const failures: string[] = [];
  for (const { name, profile } of await savedPrinters(restaurantId)) {
    if (!profile.drawerAutoOpen) continue;
    // Caught for each drawer, so that one failure does not keep the later ones from opening.
    await openCashDrawer(profile).catch((error: unknown) => {
      failures.push(`${name}: ${errorMessage(error, 'Drawer unavailable.')}`);
    });
  }
  if (failures.length > 0) throw new Error(failures.join('\n'));
}
