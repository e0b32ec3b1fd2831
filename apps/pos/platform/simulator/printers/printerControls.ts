/*
 * Gathers what can be done to the simulated printers from outside: handling them, reading their
 * paper, and reaching the app's own set-up, printing and job list.
 */
import { listJobs } from '@/printing/data/jobs/jobRows';
import { printDocument } from '@/printing/data/printDocuments';
import { selectedRestaurantId } from '../outsideWorld';
import { paperIsSaved, printerBench } from './browserPrinters';
import type { PrinterName } from './printerModels';
import { type PrinterSetUp, setUpPrinter } from './setUpPrinter';

/**
 * Read at each call, so a change of location takes effect at once.
 */
function restaurantId(): string {
  const id = selectedRestaurantId();
  if (!id) throw new Error('Sign in to a location first.');
  return id;
}

export const printerControls = {
  set: printerBench.set,
  plugIn: printerBench.plugIn,
  unplug: printerBench.unplug,
  stateOf: printerBench.stateOf,
  // Waits for the archive, since right after a reload the earlier paper is not on the bench yet.
  printouts: (name?: PrinterName) => paperIsSaved().then(() => printerBench.printouts(name)),
  writes: (name?: PrinterName) => paperIsSaved().then(() => printerBench.writes(name)),
  tearOff: (name: PrinterName) =>
    printerBench.received.update((all) => all.filter(({ printer }) => printer !== name)),

  // Short cuts into the app, past its screens.
  setUp: (name: PrinterName, setUp?: PrinterSetUp) => setUpPrinter(printerBench, restaurantId(), name, setUp),
  print: printDocument,
  jobs: () => listJobs(restaurantId()),
};
