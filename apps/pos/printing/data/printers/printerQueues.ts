import { createSerialQueue, type SerialQueue } from '@/lib/serialQueue';
import { type PrinterProfile, printerProfileIdentity } from '../../model/printers/printerProfile';

const queues = new Map<string, SerialQueue>();

/** A wired printer without paper holds up nothing but its own tickets. The Bluetooth ones share the tablet's radio. */
function queueNameOf(profile: PrinterProfile | null): string {
  if (!profile) return 'none';
  return profile.transport === 'bluetooth' ? 'bluetooth' : printerProfileIdentity(profile);
}

/** Runs an operation in its turn, so that the bytes of two never mix on one printer. */
export function runPrinterOperation<Result>(
  profile: PrinterProfile | null,
  operation: () => Promise<Result>,
) {
  const name = queueNameOf(profile);
  const queue = queues.get(name) ?? createSerialQueue();
  queues.set(name, queue);
  return queue(operation);
}

/** Waits for what is on its way to the printers. */
export const printersAtRest = (): Promise<unknown> =>
  Promise.all([...queues.values()].map((queue) => queue(async () => undefined)));
