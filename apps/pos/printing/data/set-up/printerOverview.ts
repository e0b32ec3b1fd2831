import { foregroundTask } from '@/backend/foregroundTask';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { createSerialQueue } from '@/lib/serialQueue';
import { createStore } from '@/lib/store';
import { isPrinterConnected, type PrinterDevice } from '../../model/printers/printerDevice';
import {
  isSamePrinter,
  type PrinterProfile,
  type PrinterRole,
  printerRoles,
  type SavedPrinter,
} from '../../model/printers/printerProfile';
import { usb } from '../printers/nativePrinter';
import { getProfiles } from '../printers/printerRoles';
import { savedPrinters } from '../printers/savedPrinterStore';

const POLL_MS = 3_000;

/** A saved printer as it stands now, with its row of each role that it serves. */
export type ListedPrinter = SavedPrinter & {
  connected: boolean;
  roles: Partial<Record<PrinterRole, PrinterProfile>>;
};

type Overview = { printers: ListedPrinter[]; attached: PrinterDevice[] };

async function readOverview(restaurantId: string): Promise<Overview> {
  const [saved, attached = [], roleProfiles] = await Promise.all([
    savedPrinters(restaurantId),
    usb?.list(),
    Promise.all(
      printerRoles.map(async (role) => ({ role, profiles: await getProfiles(restaurantId, role) })),
    ),
  ]);
  const printers = saved.map((printer): ListedPrinter => {
    const rows = roleProfiles.map(({ role, profiles }) => [
      role,
      profiles.find((each) => isSamePrinter(each, printer.profile)),
    ]);
    return {
      ...printer,
      connected: isPrinterConnected(attached, printer.profile),
      roles: Object.fromEntries(rows),
    };
  });
  return { printers, attached };
}

/** The location's printers on this device. It is null until first read, and changes only when they do. */
export function createPrinterOverview(restaurantId: string) {
  const store = createStore<Overview | null>(null);
  // One read after the other, so that a slow poll never undoes what a change has just shown.
  const inTurn = createSerialQueue();

  const refresh = () =>
    inTurn(async () => {
      const next = await readOverview(restaurantId);
      store.update((held) => reuseJsonSnapshot(held, next));
    });

  /** Follows cables, power and Bluetooth links. A failed poll leaves what was last shown. */
  function watch(isBusy: () => boolean): Unsubscribe {
    const poll = foregroundTask(async () => isBusy() || refresh().catch(() => undefined), POLL_MS);
    poll.start();
    return poll.stop;
  }

  return { store, refresh, watch };
}
