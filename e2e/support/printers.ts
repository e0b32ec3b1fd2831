import type { Page } from '@playwright/test';
import type {} from '@/platform/simulator/printers/printerControls';
import type { PrinterName, PrinterState } from '@/platform/simulator/printers/printerModels';
import type { PrinterSetUp } from '@/platform/simulator/printers/setUpPrinter';
import type {} from '@/platform/simulator/speaker';

/** One of a device's simulated printers, whether or not the app knows it. */
export function printerOn({ page }: { page: Page }, name: PrinterName = 'counter') {
  const printouts = () => page.evaluate((it) => korvelSimulator.printers.printouts(it), name);
  const state = () => page.evaluate((it) => korvelSimulator.printers.stateOf(it), name);
  return {
    printouts,
    /** The text of each ticket, oldest first: a line for each row, with two blanks between its columns. */
    printed: async () => (await printouts()).map(({ text }) => text),
    writes: () => page.evaluate((it) => korvelSimulator.printers.writes(it), name),
    isDrawerOpen: async () => (await state()).drawerOpen,
    set: (change: Partial<PrinterState>) =>
      page.evaluate((it) => korvelSimulator.printers.set(it.name, it.change), { name, change }),
    unplug: () => page.evaluate((it) => korvelSimulator.printers.unplug(it), name),
    /** With `permitted` false, Android asks for access: its prompt is the alert dialog "Android". */
    plugIn: ({ permitted = true } = {}) =>
      page.evaluate((it) => korvelSimulator.printers.plugIn(it.name, it), { name, permitted }),
  };
}

/**
 * Connects a printer to a device that has chosen its location, and saves it for every role:
 *
 *     const printer = await connectPrinter(till);
 *     await expect.poll(printer.printed).toEqual([expect.stringContaining('1 Calamari  £8.50')]);
 */
export async function connectPrinter(
  device: { page: Page },
  name: PrinterName = 'counter',
  setUp?: PrinterSetUp,
) {
  await device.page.evaluate((it) => korvelSimulator.printers.setUp(it.name, it.setUp), { name, setUp });
  return printerOn(device, name);
}

/** How many online orders the device has announced. */
export const soundsOn = ({ page }: { page: Page }) =>
  page.evaluate(() => korvelSimulator.speaker.played.length);
