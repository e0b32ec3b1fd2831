/*
 * Finds the attached device that matches a printer profile and gets Android's permission to use
 * it. Each listing made here also refreshes the module's record of devices and permissions, which
 * decides whether a background send may prompt again. Prompts are shared by device and queued one
 * at a time, and a short event history is kept for diagnostics.
 */
import { createSerialQueue } from '@/lib/serialQueue';
import { createKeyedFlights } from '@/lib/singleFlight';
import { isAppActive } from '@/platform/appState';
import { duringSystemDialog } from '@/session/data/systemDialogs';
import { isUsb, type PrinterDevice, selectPrinter, unreadTwins } from '../../model/printers/printerDevice';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { requirePrinterModule, usb } from './nativePrinter';

const HISTORY_LENGTH = 8;

let history: string[] = [];
const lastPermitted = new Map<string, boolean>();
/** The devices that Android was asked about since they were plugged in. */
const requested = new Set<string>();
const sharedByDevice = createKeyedFlights<boolean>();
const onePromptAtATime = createSerialQueue();

function log(event: string) {
  history = [...history, `${new Date().toISOString()}:${event}`].slice(-HISTORY_LENGTH);
}

/**
 * Needs the full device list, since a known id that is absent counts as unplugged. Forgetting it
 * in both records is what lets a background send ask again after the printer is plugged back in.
 */
export function observePrinterAccess(devices: readonly PrinterDevice[]): void {
  for (const id of lastPermitted.keys()) {
    if (devices.some((device) => device.id === id)) continue;
    lastPermitted.delete(id);
    requested.delete(id);
    log(`detached:${id}`);
  }
  for (const { id, permitted } of devices.filter(isUsb)) {
    if (lastPermitted.get(id) === permitted) continue;
    lastPermitted.set(id, permitted);
    log(`permission:${id}:${permitted}`);
  }
}

async function listDevices(missingModule?: string): Promise<PrinterDevice[]> {
  const devices = await requirePrinterModule(missingModule).list();
  observePrinterAccess(devices);
  return devices;
}

async function askForAccess(deviceId: string, automatic: boolean): Promise<boolean> {
  // Listed afresh because this call may have waited behind another prompt, during which the device
  // can have been unplugged or permitted.
  const devices = await listDevices('USB printing requires the Android Korvel build.');
  const device = devices.find(({ id }) => id === deviceId);
  if (!device) throw new Error('Printer disconnected. Scan again.');
  if (device.permitted) return true;
  // Returns before the device is marked as asked, so a send made while the app is inactive does
  // not use up the one automatic prompt.
  if (!isAppActive() || (automatic && requested.has(deviceId))) return false;

  // Marked before the prompt opens, so a refusal or a failed prompt counts as asked too.
  requested.add(deviceId);
  log(`request:${deviceId}:${automatic ? 'automatic' : 'manual'}`);
  const granted = await duringSystemDialog(() => requirePrinterModule().requestAccess(deviceId));
  log(`result:${deviceId}:${granted}`);
  return granted;
}

/** Staff are always asked. Background sends (`automatic`) ask once each time the printer is plugged in. */
export function requestPrinterAccess(deviceId: string, automatic = false): Promise<boolean> {
  return sharedByDevice(deviceId, () => onePromptAtATime(() => askForAccess(deviceId, automatic)));
}

export async function printerAccessDiagnostics(deviceId: string): Promise<string> {
  const native = await usb?.permissionDiagnostics?.(deviceId).catch(() => undefined);
  return native ?? `native_diagnostics_unavailable;${history.join('|')}`;
}

async function listToldApart(profile: PrinterProfile, automatic?: boolean): Promise<PrinterDevice[]> {
  let devices = await listDevices();
  // Access lets a twin's serial be read, so the list is fetched again after each prompt. With two
  // unread twins, the second prompt is skipped if the first answer already leaves none unread. A
  // refusal does not stop the loop.
  for (const { id } of unreadTwins(devices, profile)) {
    await requestPrinterAccess(id, automatic);
    devices = await listDevices();
    if (unreadTwins(devices, profile).length === 0) break;
  }
  return devices;
}

type AccessOptions = { automatic?: boolean; refusal(device: PrinterDevice): string | Promise<string> };

/** Finds the profile's device and gets access to it, or fails with the `refusal` text. */
export async function reachPrinter(profile: PrinterProfile, { automatic, refusal }: AccessOptions) {
  const device = selectPrinter(await listToldApart(profile, automatic), profile);
  if (device.permitted) return device;
  if (!(await requestPrinterAccess(device.id, automatic))) throw new Error(await refusal(device));
  // Only now does Android show its serial.
  return selectPrinter(await listDevices(), profile);
}
