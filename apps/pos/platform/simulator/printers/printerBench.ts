import { createStore, type Store } from '@/lib/store';
import { decodeEscPos } from './decodeEscPos';
import {
  initialPrinterStates,
  type PrinterName,
  type PrinterState,
  type PrinterStates,
  printerModels,
} from './printerModels';

/** The bytes of one write, as far as they reached the printer. */
export type Received = { id: number; printer: PrinterName; bytes: Uint8Array; complete: boolean };

/** One piece of paper. Of a page that broke off, `text` is the whole page. */
export type Printout = { printer: PrinterName; text: string; cut: boolean; complete: boolean };

function printoutOf({ printer, bytes, complete }: Received): Printout[] {
  const steps = decodeEscPos(bytes);
  const lines = steps.flatMap((step) => (step.type === 'line' || step.type === 'caption' ? step.text : []));
  if (lines.length === 0) return [];
  return [
    { printer, text: lines.join('\n').trimEnd(), cut: steps.some(({ type }) => type === 'cut'), complete },
  ];
}

/** The printers themselves: what a hand can do to them, and what comes out. Nothing here needs a browser. */
export function createPrinterBench(
  states: Store<PrinterStates> = createStore(initialPrinterStates()),
  patienceMs = 3_000,
) {
  const received = createStore<Received[]>([]);
  const stateOf = (name: PrinterName) => states.get()[name];
  const receivedBy = (name?: PrinterName) =>
    received.get().filter(({ printer }) => !name || printer === name);

  function set(name: PrinterName, change: Partial<PrinterState>) {
    states.update((all) => ({ ...all, [name]: { ...all[name], ...change } }));
  }

  function unplug(name: PrinterName) {
    set(name, { attached: false, ...(printerModels[name].transport === 'usb' && { permitted: false }) });
  }

  /** With `permitted`, as if Android's prompts had been accepted already. */
  function plugIn(name: PrinterName, { permitted = stateOf(name).permitted } = {}) {
    const { attached, plugCount } = stateOf(name);
    set(name, { attached: true, permitted, plugCount: attached ? plugCount : plugCount + 1 });
  }

  /** Takes in a write's bytes so far. Given an earlier entry's id, it carries that write on. */
  function receive(printer: PrinterName, data: number[], complete: boolean, continued?: number): number {
    // Timed, so that ids go on rising after the page is reloaded.
    const id = continued ?? Math.max(Date.now(), (received.get().at(-1)?.id ?? 0) + 1);
    const entry = { id, printer, bytes: Uint8Array.from(data), complete };
    received.update((all) =>
      continued ? all.map((each) => (each.id === id ? entry : each)) : [...all, entry],
    );
    if (decodeEscPos(entry.bytes).some(({ type }) => type === 'drawer')) set(printer, { drawerOpen: true });
    return id;
  }

  return {
    states,
    received,
    stateOf,
    set,
    unplug,
    plugIn,
    receive,
    /** How long the tablet lets a printer take nothing. */
    patienceMs,
    /** Oldest first, of one printer or of all. Feeds and drawer pulses make no printout. */
    printouts: (name?: PrinterName) => receivedBy(name).flatMap(printoutOf),
    /** Every write, for tests of the bytes themselves. */
    writes: (name?: PrinterName) => receivedBy(name).map(({ bytes }) => [...bytes]),
  };
}

export type PrinterBench = ReturnType<typeof createPrinterBench>;
