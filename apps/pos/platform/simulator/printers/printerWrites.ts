/*
 * Plays out a single write according to the printer's state, and encodes that state as status
 * bytes. A refusal comes first, then missing paper or an open cover, and only then the faults that
 * strike midway. Bytes that arrive go to `bench.receive`, whose id lets a stalled write be
 * completed in place.
 */
import type { PrinterWriteResult } from '@/printing/data/printers/nativePrinter';
import type { PrinterBench } from './printerBench';
import { type PrinterName, type PrinterState, printerModels } from './printerModels';

const INTERRUPTED = '[USB_OUTCOME_UNKNOWN] The transfer was interrupted.';

const isOffline = ({ paperOut, coverOpen }: PrinterState) => paperOut || coverOpen;

/**
 * Looks only at changes to come, not at the present state, so callers use it when the condition
 * does not hold yet.
 */
function until(
  bench: PrinterBench,
  name: PrinterName,
  holds: (state: PrinterState) => boolean,
): Promise<void> {
  return new Promise((resolve) => {
    const stop = bench.states.subscribe(() => {
      if (!holds(bench.stateOf(name))) return;
      stop();
      resolve();
    });
  });
}

/** One write to a printer that the tablet has reached, with the fault that the printer is set to. */
export async function writeBytes(
  bench: PrinterBench,
  name: PrinterName,
  bytes: number[],
): Promise<PrinterWriteResult> {
  const state = bench.stateOf(name);
  const { transport, driver } = printerModels[name];
  const whole = { state: 'sent', bytesSent: bytes.length };
  if (state.fault === 'not-sent') throw new Error('[USB_NOT_SENT] The printer did not accept any data.');

  if (isOffline(state)) {
    if (transport !== 'bluetooth' || driver !== 'escpos') {
      await new Promise((resolve) => setTimeout(resolve, bench.patienceMs));
      // Starts over instead of going on, so that a fault set during the wait is respected.
      if (!isOffline(bench.stateOf(name))) return writeBytes(bench, name, bytes);
      throw new Error('[USB_NOT_SENT] The printer takes no more data. Check its paper.');
    }
    // A serial link hears nothing back: the printer keeps the bytes until it has paper again.
    void until(bench, name, (now) => !isOffline(now)).then(() => bench.receive(name, bytes, true));
    return whole;
  }
  if (state.fault === 'none') {
    bench.receive(name, bytes, true);
    return whole;
  }

  // Rounds down: of 7 bytes, 3 arrive. They are recorded before the outcome is decided, so the
  // torn page shows up for each of these faults.
  const half = bytes.slice(0, bytes.length >> 1);
  const started = bench.receive(name, half, false);
  if (state.fault === 'partial') return { state: 'sent', bytesSent: half.length };
  if (state.fault === 'timeout') throw new Error('Writing to the printer timed out.');
  if (state.fault === 'interrupted') throw new Error(INTERRUPTED);

  // Any other fault setting ends the stall, and so does unplugging, which has to be told apart
  // afterwards.
  await until(bench, name, (now) => now.fault !== 'stall' || !now.attached);
  if (!bench.stateOf(name).attached) throw new Error(INTERRUPTED);
  // Passes all the bytes, not just the second half, because the entry under `started` is replaced
  // and not added to.
  bench.receive(name, bytes, true, started);
  return whole;
}

/** The answers to the four real-time status requests: printer, cause of being offline, errors and paper. */
export function statusBytes(state: PrinterState): number[] {
  // A printer that times out answers nothing, which differs from an answer without flags.
  if (state.fault === 'timeout') return [];
  const FIXED_BITS = 0x12;
  const flags = [
    isOffline(state) ? 0x08 : 0,
    (state.coverOpen ? 0x04 : 0) | (state.paperOut ? 0x20 : 0) | (state.fault === 'not-sent' ? 0x40 : 0),
    0,
    state.paperOut ? 0x60 : 0,
  ];
  // With only the cover open, the flags 0x08, 0x04, 0, 0 become 0x1A, 0x16, 0x12, 0x12.
  return flags.map((bits) => FIXED_BITS | bits);
}
