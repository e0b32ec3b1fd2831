import { createKeyedQueue, createSerialQueue, type SerialQueue } from '@/lib/serialQueue';
import { type PrinterProfile, printerProfileIdentity } from '../../model/printers/printerProfile';

const queues = new Map<string, SerialQueue>();
const inBackgroundTurn = createKeyedQueue();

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

const nothing = async () => undefined;

/**
 * The same for what nobody waits for. It lets the printer's line go first, and joins it behind what staff have asked for
 * meanwhile: a ticket that they print by hand then comes before its own, which can still be cancelled.
 */
export function runInBackground<Result>(profile: PrinterProfile | null, operation: () => Promise<Result>) {
  return inBackgroundTurn(queueNameOf(profile), async () => {
    await runPrinterOperation(profile, nothing);
    return runPrinterOperation(profile, operation);
  });
}

/** Waits for what is on its way to the printers. */
export const printersAtRest = (): Promise<unknown> =>
  Promise.all([...queues].map(([name, queue]) => inBackgroundTurn(name, () => queue(nothing))));
