import { createSerialQueue } from '@/lib/serialQueue';
import type { PrinterProfile } from '../../model/printers/printerProfile';

// Bluetooth is slow to connect and to write, so it has a line of its own.
const bluetoothQueue = createSerialQueue();
const wiredQueue = createSerialQueue();

const LONGEST_PRINT_MS = 30_000;

/** Runs an operation in its turn, so that the bytes of two never mix on one printer. */
export function runPrinterOperation<Result>(
  profile: PrinterProfile | null,
  operation: () => Promise<Result>,
) {
  return (profile?.transport === 'bluetooth' ? bluetoothQueue : wiredQueue)(operation);
}

/** Waits for what is on its way to the printers, but not for one that has stopped answering. */
export function printersAtRest(): Promise<unknown> {
  const lastInLine = [bluetoothQueue, wiredQueue].map((queue) => queue(async () => undefined));
  return Promise.race([
    Promise.all(lastInLine),
    new Promise<void>((resolve) => setTimeout(resolve, LONGEST_PRINT_MS)),
  ]);
}
