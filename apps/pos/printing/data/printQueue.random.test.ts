/*
 * Plays random scripts of payments, prints, unplugged cables, printer faults and app restarts on a
 * test till with two printers, then compares the job table with the paper. Each step carries the
 * number of promise turns to let pass before the next one, so steps overlap at varied points.
 * After the script both printers are made healthy and the till is resumed once more, and only that
 * settled state is checked.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { PrintJob } from '../model/jobs/printJob';
import { printingDevice } from '../testing/printingDevice';
import { ticket } from '../testing/sampleOrder';

const PRINTERS = ['counter', 'mobile'] as const;

const printer = fc.constantFrom(...PRINTERS);
const order = fc.constantFrom('A', 'B', 'C', 'D', 'E', 'F');
const fault = fc.constantFrom('none', 'stall', 'not-sent', 'partial', 'interrupted', 'timeout');
const does = <Name extends string>(...names: Name[]) => fc.constantFrom(...names);

const step = fc.oneof(
  { weight: 4, arbitrary: fc.record({ does: does('pay', 'print'), order }) },
  { weight: 2, arbitrary: fc.record({ does: does('unplug', 'plug in'), printer }) },
  { weight: 1, arbitrary: fc.record({ does: does('break'), printer, fault }) },
  { weight: 3, arbitrary: fc.record({ does: does('resume', 'restart') }) },
);
// Nothing here waits for a timer, so counting promise turns lands each step at an exact, replayable moment.
const steps = fc.array(fc.tuple(step, fc.nat(600)), { minLength: 8, maxLength: 30 });

/** A failure prints its seed. Replay it with `PRINT_SEED=<seed>`. */
test('whatever happens to printers and the app, no job is lost and none prints twice', {
  timeout: 120_000,
}, async () => {
  const property = fc.asyncProperty(steps, async (script) => {
    const till = await printingDevice({ counter: {}, mobile: {} });
    const accepted = new Set<string>();

    for (const [action, turns] of script) {
      if ('order' in action) {
        const store = action.does === 'pay' ? till.app.preparePaymentPrint : till.app.printDocument;
        // Not awaited, so later steps can land while the order is still being stored. An order
        // counts as accepted only once its call has resolved.
        void store(ticket(action.order)).then(() => accepted.add(action.order));
      } else if (action.does === 'break') till.printers.set(action.printer, { fault: action.fault });
      else if (action.does === 'unplug') till.printers.unplug(action.printer);
      else if (action.does === 'plug in') till.printers.plugIn(action.printer, { permitted: true });
      else if (action.does === 'resume') void till.rest().then(till.resume);
      else await till.restart();
      for (let turn = 0; turn < turns; turn++) await Promise.resolve();
    }

    for (const name of PRINTERS) {
      till.printers.plugIn(name, { permitted: true });
      till.printers.set(name, { fault: 'none' });
    }
    await new Promise(setImmediate);
    await till.rest().then(till.resume);

    const jobs = await till.query<PrintJob>('SELECT * FROM print_jobs');
    const paper = till.printers.printouts();
    // Orders repeat within a script, but the set holds each name once: A paid once and printed
    // twice must still have exactly 2 jobs, one for each printer.
    for (const name of accepted)
      expect(jobs.filter((job) => job.reference === name)).toHaveLength(PRINTERS.length);
    for (const { id, state } of jobs) {
      const copies = paper
        .filter(({ text }) => text.endsWith(`Print job: ${id}`))
        .map(({ complete }) => complete);
      // An unknown job may have left no paper or one printout, whole or cut off, but not two. Any
      // other job must be sent with one complete printout, so both [false] and [true, true] fail.
      if (state === 'unknown') expect(copies.length).toBeLessThan(2);
      else expect([state, copies]).toEqual(['sent', [true]]);
    }
    till.device.kill();
  });
  await fc.assert(property, { numRuns: 30, seed: Number(process.env.PRINT_SEED ?? 858) });
});
