import { createSerialQueue } from '@/lib/serialQueue';
import type { PrinterProfile } from '../../model/printers/printerProfile';

// Bluetooth is slow to connect and to write, so it has a line of its own.
const bluetoothQueue = createSerialQueue();
const wiredQueue = createSerialQueue();

/** Runs an operation in its turn, so that the bytes of two never mix on one printer. */
export function runPrinterOperation<Result>(
  profile: PrinterProfile | null,
  operation: () => Promise<Result>,
) {
  return (profile?.transport === 'bluetooth' ? bluetoothQueue : wiredQueue)(operation);
}

/** Waits for what is on its way to the printers. */
export const printersAtRest = (): Promise<unknown> =>
  Promise.all([bluetoothQueue, wiredQueue].map((queue) => queue(async () => undefined)));
