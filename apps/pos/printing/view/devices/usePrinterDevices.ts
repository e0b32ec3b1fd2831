/*
 * Holds the state and the actions behind the printer settings: the watched list of saved printers,
 * the last scan, what is open and which printer is being named. A new printer goes through `scan`,
 * then `connect`, which proposes a name, then `saveName`, which stores it and opens its panel. The
 * actions let their errors through; the guard made here turns a failed operation into a notice.
 */
import { useEffect, useState } from 'react';
import { Keyboard } from 'react-native';
import { useStore } from '@/lib/useStore';
import { showLargeFailure, withdraw } from '@/ui/notices/showNotices';
import { useScreenRefreshActive } from '@/ui/screens/screenVisibility';
import { savePrinterDevice } from '../../data/printers/savedPrinterStore';
import {
  type BluetoothPrinterType,
  connectFoundPrinter,
  scanForPrinters,
  type Transport,
} from '../../data/set-up/printerConnections';
import { createPrinterOverview } from '../../data/set-up/printerOverview';
import { receiptSettingsChanged } from '../../data/settings/receiptSettings';
import { discoverablePrinters, type PrinterDevice } from '../../model/printers/printerDevice';
import {
  isSamePrinter,
  type PrinterProfile,
  type PrinterRole,
  type SavedPrinter,
} from '../../model/printers/printerProfile';
import { useOperationGuard } from '../controls/operations';

export type NamedProfile = Pick<SavedPrinter, 'name' | 'profile'>;

/** `found` is null until the scan has ended. */
type Scan = { transport: Transport; found: PrinterDevice[] | null };

const NOTICE = 'Printers';

/**
 * A printer that was saved before keeps its name when found again. Otherwise a built-in one gets a
 * fixed name and the rest are counted: with two saved, the proposal is 'Printer 3'. It is only the
 * starting text of the naming field.
 */
function proposedName(profile: PrinterProfile, saved: SavedPrinter[]): string {
  const known = saved.find((printer) => isSamePrinter(printer.profile, profile));
  if (known) return known.name;
  return profile.transport === 'builtin' ? 'SUNMI built-in printer' : `Printer ${saved.length + 1}`;
}

export type PrinterDevicesState = ReturnType<typeof usePrinterDevices>;

/** What the section and its panels share. All of it outlives the panels, so that each reopens as it was left. */
export function usePrinterDevices(restaurantId: string, onChange: () => void) {
  const isShown = useScreenRefreshActive();
  // Made once per mount, for the restaurant of the first render. The effect below depends on its
  // identity, so a new overview on each render would restart the watch each time.
  const [overview] = useState(() => createPrinterOverview(restaurantId));
  const listed = useStore(overview.store);
  // `listed` is null until the first load, when both lists read as empty; `loaded` tells that
  // apart from having no printers.
  const { printers = [], attached = [] } = listed ?? {};
  const operations = useOperationGuard(
    (error) => showLargeFailure(NOTICE, error, 'Printer operation failed.'),
    // Whatever staff do next ends the notice of what failed before.
    () => withdraw(NOTICE),
  );
  const { isRunning } = operations;
  // The function that `watch` returns is the cleanup, so watching ends when the screen is hidden
  // or unmounted and starts again when it is shown.
  useEffect(() => (isShown ? overview.watch(isRunning) : undefined), [isShown, overview, isRunning]);

  // Keeps the id and not the printer, so that `selected` is looked up in the current list on each
  // render and follows a refresh.
  const [opened, open] = useState<'finder' | { printerId: string } | null>(null);
  const [naming, setNaming] = useState<NamedProfile | null>(null);
  const [lastScan, setLastScan] = useState<Scan>({ transport: 'usb', found: null });
  const [bluetoothType, setBluetoothType] = useState<BluetoothPrinterType>('auto');
  const [expandedRoles, setExpandedRoles] = useState<Partial<Record<PrinterRole, boolean>>>({});

  /** After every change of a saved printer. */
  async function changed() {
    // The backend decides at each sale which till prints the ticket.
    receiptSettingsChanged(restaurantId);
    // Awaited before `onChange`, so that the caller is told once the overview has been refreshed.
    await overview.refresh();
    onChange();
  }

  // Clearing `found` first removes the earlier results while the search runs, and leaves them
  // cleared if it fails. The overview is refreshed before the new results are set, so they are
  // compared with the current saved printers.
  async function scan(transport: Transport) {
    setLastScan({ transport, found: null });
    const found = await scanForPrinters(transport);
    await overview.refresh();
    setLastScan({ transport, found });
  }

  // Only fills `naming`, which brings up the naming panel; the printer is stored in `saveName`,
  // once staff submit a name.
  async function connect(device: PrinterDevice) {
    const profile = await connectFoundPrinter(device, bluetoothType);
    setNaming({ profile, name: proposedName(profile, printers) });
  }

  function leaveNaming() {
    Keyboard.dismiss();
    setNaming(null);
  }

  // The refresh in `changed` has to come before `open`, because `selected` is looked up in the
  // list and a new id would not be found there yet. Naming ends last, so its panel gives way to
  // the printer's own. If saving fails, neither step runs and the naming panel stays with its
  // draft.
  async function saveName({ name, profile }: NamedProfile) {
    const saved = await savePrinterDevice(restaurantId, name, profile);
    await changed();
    open({ printerId: saved.id });
    leaveNaming();
  }

  return {
    restaurantId,
    operations,
    loaded: listed !== null,
    printers,
    attached,
    refresh: overview.refresh,
    changed,
    open,
    isFinding: opened === 'finder',
    selected: printers.find(({ id }) => opened !== 'finder' && id === opened?.printerId),
    finder: {
      transport: lastScan.transport,
      results: lastScan.found && discoverablePrinters(lastScan.found, printers),
      bluetoothType,
      setBluetoothType,
      scan,
      connect,
    },
    naming,
    startNaming: setNaming,
    leaveNaming,
    saveName,
    expandedRoles,
    // A role not toggled yet is undefined, which counts as collapsed: the first press on kitchen
    // turns {} into { kitchen: true }, the second into { kitchen: false }.
    toggleRole: (role: PrinterRole) => setExpandedRoles({ ...expandedRoles, [role]: !expandedRoles[role] }),
  };
}
