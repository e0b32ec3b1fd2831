import { createSerialQueue } from '@/lib/serialQueue';
import { withDeadline } from '@/lib/withDeadline';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import type { PrinterProfile } from '../../model/printers/printerProfile';

// Bluetooth is slow to connect and to write, so it has a line of its own.
const bluetoothQueue = createSerialQueue();
const wiredQueue = createSerialQueue();

export const LONGEST_PRINT_MS = 30_000;

/** Everything behind such a print waits, so staff are told for as long as its printer keeps silent. */
async function withWarning<Result>(title: string, operation: () => Promise<Result>): Promise<Result> {
  const message =
    'The printer stopped responding. Check its power, paper and connection. Other prints are waiting for it.';
  const warning = setTimeout(
    () => showNotices([{ kind: 'error', lasting: true, title, message }]),
    LONGEST_PRINT_MS,
  );
  try {
    return await operation();
  } finally {
    clearTimeout(warning);
    withdraw(title);
  }
}

/** Runs an operation in its turn, so that the bytes of two never mix on one printer. */
export function runPrinterOperation<Result>(
  profile: PrinterProfile | null,
  operation: () => Promise<Result>,
) {
  const [inTurn, title] =
    profile?.transport === 'bluetooth'
      ? ([bluetoothQueue, 'Bluetooth printer not answering'] as const)
      : ([wiredQueue, 'Printer not answering'] as const);
  return inTurn(() => withWarning(title, operation));
}

const notAnswering = () => new Error('The printer is not answering. This prints as soon as it does.');

/**
 * For staff, who must be able to go on meanwhile: another printer's silence holds up their print too. `tellLate` hears what
 * became of it after all, since nothing tries it again if they switch the printer off and on.
 */
export const whileAnswering = <Result>(print: Promise<Result>, tellLate?: (result: Result) => unknown) =>
  withDeadline(() => print, {
    limitMs: LONGEST_PRINT_MS,
    timedOut() {
      print.then(tellLate).catch(() => undefined);
      return notAnswering();
    },
    cancelled: notAnswering,
  });

/** Waits for what is on its way to the printers, but not for one that has stopped answering. */
export function printersAtRest(): Promise<unknown> {
  const lastInLine = [bluetoothQueue, wiredQueue].map((queue) => queue(async () => undefined));
  return Promise.race([
    Promise.all(lastInLine),
    new Promise<void>((resolve) => setTimeout(resolve, LONGEST_PRINT_MS)),
  ]);
}
