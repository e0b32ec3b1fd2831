import { writeFileSync } from 'node:fs';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { type PrinterName, printerNames } from '@/platform/simulator/printers/printerModels';
import { jobStatus } from '../model/jobs/jobStatus';
import { printingDevice } from '../testing/printingDevice';
import { ticket } from '../testing/sampleOrder';

const receipt = (name: string) => ticket(name, { kind: 'receipt', dedupKey: `receipt:${name}` });

describe('printing a document', () => {
  test('reaches every printer once through its own driver, however often it is asked for', async () => {
    const till = await printingDevice(Object.fromEntries(printerNames.map((name) => [name, {}])));
    const [first] = await Promise.all([
      till.app.printDocument(ticket('Soup')),
      till.app.printDocument(ticket('Soup')),
    ]);
    await till.restart();
    await till.app.printDocument(ticket('Soup'));

    expect(jobStatus(first)).toBe('Kitchen ticket sent to 8 printers.');
    expect(printerNames.map(till.printed)).toEqual(
      printerNames.map((_, index) => [`Soup\nPrint job: ${index + 1}`]),
    );
    expect(first.jobs.slice(0, 2).map((job) => job.dedup_key)).toEqual([
      'cash-kitchen:Soup',
      'cash-kitchen:Soup:printer:[4617,32897,"K80-0001"]',
    ]);
  });

  test('stays in the job list while its paper is in doubt, however many jobs follow it', async () => {
    const till = await printingDevice({ counter: {} });
    await till.app.printDocument(ticket('Soup'));
    till.printers.set('counter', { fault: 'interrupted' });
    const { id } = await till.app.printDocument(ticket('Pie'));
    for (let copy = 0; copy < 100; copy++) await till.app.enqueueDocuments(receipt(`Copy ${copy}`));
    const queued = Array(100).fill('queued');
    expect(await till.states()).toEqual(['unknown', ...queued]);

    await till.app.markJob(till.id, id, 'confirmed');
    expect(await till.states()).toEqual(queued);
  });

  test('is not held up on USB by a slow Bluetooth printer', async () => {
    const till = await printingDevice({ mobile: {}, counter: {} });
    till.printers.set('mobile', { fault: 'stall' });
    const printing = Promise.all(['Soup', 'Pie'].map((name) => till.app.printDocument(ticket(name))));
    await expect.poll(till.states).toEqual(['sending', 'sent', 'queued', 'sent']);

    till.printers.set('mobile', { fault: 'none' });
    await printing;
    expect(till.printed('mobile')).toEqual(['Soup\nPrint job: 1', 'Pie\nPrint job: 3']);
  });

  test.each([
    ['not-sent', 'blocked', 'Nothing was printed. The kitchen ticket is saved'],
    ['interrupted', 'unknown', 'USB printing was interrupted.'],
    ['partial', 'unknown', 'Printer delivery was incomplete.'],
    ['timeout', 'unknown', 'The printer stopped responding.'],
  ] as const)(
    'after a write fault (%s) is %s, and retried only if nothing left',
    async (fault, state, status) => {
      const till = await printingDevice({ counter: {} });
      const render = vi.spyOn(till.printers.module, 'renderReceiptHtml');
      till.printers.set('counter', { fault });
      const job = await till.app.printDocument(ticket('Soup'));
      expect([job.state, jobStatus(job)]).toEqual([state, expect.stringContaining(status)]);

      till.printers.set('counter', { fault: 'none' });
      await till.app.printDocument(ticket('Soup'));
      expect(till.printers.writes()).toHaveLength(1);
      expect(render).toHaveBeenCalledOnce();
      expect(await till.query('SELECT 1 FROM print_error_events')).toHaveLength(1);
    },
  );

  test('waits for a printer when there is none, and follows the settings as they are then', async () => {
    const till = await printingDevice({});
    const plain = ticket('Café £3', { rows: undefined });
    expect(jobStatus(await till.app.printDocument(plain))).toBe(
      'Print job 1: Assign a kitchen printer in Settings, then retry this job. Manage it in Settings.',
    );
    await till.app.setUpPrinter(till.printers, till.id, 'bar', { settings: { feedLines: 3 } });
    await till.app.sendJob(till.id, 1);

    expect(till.printed()).toEqual(['Café £3\nPrint job: 1']);
    expect(Buffer.from(till.printers.writes()[0]!.slice(-11)).toString('hex')).toBe('0a0a0a0a1b64031d564200');
  });

  test('goes only to printers of its role that take its type', async () => {
    const till = await printingDevice({
      counter: { roles: ['receipt', 'z-report'] },
      kitchen: { roles: ['kitchen'], settings: { excludedPrintTypes: ['delivery'] } },
      bar: { roles: ['kitchen'] },
    });
    await till.app.printDocument(ticket('Van', { printType: 'delivery' }));
    await till.app.printDocument(ticket('Report', { printType: 'z-report' }));
    expect(till.printers.printouts().map(({ printer }) => printer)).toEqual(['bar', 'counter']);

    const strangers = till.app.enqueueDocuments(ticket('A'), [ticket('B')]);
    await expect(strangers).rejects.toThrow('same order and location');
    expect(await till.states()).toHaveLength(2);
  });

  test('is drawn in pages if it is a banquet’s, and cut at its end alone', async () => {
    const till = await printingDevice({ counter: {} });
    const render = vi.spyOn(till.printers.module, 'renderReceiptHtml');
    const dishes = Array.from({ length: 200 }, (_, index) => [`Dish ${index}`, 'Chips']);
    const rows = dishes.flatMap(([title, side]) => [{ text: title }, { text: side }, { rule: true }]);
    await till.app.printDocument(ticket('Banquet', { rows }));
    expect(till.printed()).toEqual([[...dishes.flat(), 'Print job: 1'].join('\n')]);
    expect(render.mock.calls.map(([, , cut]) => cut)).toEqual([...Array(7).fill(false), true]);
  });

  test('cannot be made to send commands by its text', async () => {
    const till = await printingDevice({ counter: { settings: { cut: false } } });
    const hostile = 'Soup\u001bp\u00002ú\u001dVB\u0000';
    await till.app.printDocument(ticket('page', { rows: [{ text: hostile }] }));
    await till.app.printDocument(ticket('text', { rows: undefined, lines: [hostile] }));
    expect(till.printers.printouts().map(({ cut }) => cut)).toEqual([false, false]);
    expect(till.printers.stateOf('counter').drawerOpen).toBe(false);
  });
});

describe('a payment’s ticket', () => {
  test('waits for an unplugged printer, with one notice however many wait, and prints once on its return', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.unplug('counter');
    for (const name of ['Soup', 'Pie']) await till.app.preparePaymentPrint(ticket(name));
    await expect.poll(till.states).toEqual(['blocked', 'blocked']);
    const DISCONNECTED = [expect.stringMatching(/^Counter · .*Assigned printer is disconnected\./)];
    expect(till.notices()).toEqual(DISCONNECTED);
    till.app.clearNotices();
    for (let pass = 0; pass < 3; pass++) await till.rest().then(till.resume);
    expect(till.notices(), 'after staff have dismissed it').toEqual([]);

    till.printers.plugIn('counter', { permitted: true });
    await till.resume();
    expect(till.printed(), 'blocked jobs rest first').toEqual([]);
    for (let pass = 0; pass < 2; pass++) await till.rest().then(till.resume);
    expect(till.printed().sort()).toEqual(['Pie\nPrint job: 2', 'Soup\nPrint job: 1']);

    till.printers.unplug('counter');
    await till.app.enqueueDocuments(ticket('Cake'));
    await till.resume();
    expect(till.notices(), 'the next time').toEqual(DISCONNECTED);
  });

  test('is told of again in the morning if its printer is still off, though staff dismissed that notice at night', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.unplug('counter');
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const told: number[] = [];
    for (const hour of [23, 25, 34]) {
      vi.setSystemTime(new Date(2027, 0, 9, hour));
      await till.app.enqueueDocuments(ticket(`Order of ${hour}`));
      await till.rest().then(till.resume);
      told.push(till.notices().length);
      till.app.clearNotices();
    }
    expect(told).toEqual([1, 0, 1]);
  });

  test('waits no longer once its printer has printed another, and keeps its turn', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.set('counter', { paperOut: true });
    for (const name of ['Soup', 'Pie', 'Cake']) await till.app.printDocument(ticket(name));
    till.printers.set('counter', { paperOut: false });
    await till.app.printDocument(ticket('Tea'));
    await till.resume();
    expect(till.printed().map((text) => text.split('\n')[0])).toEqual(['Tea', 'Soup', 'Pie', 'Cake']);
  });

  test('shares one notice with all that wait for a printer which staff have removed, or switched off for tickets', async () => {
    const till = await printingDevice({ counter: { settings: { autoPrint: true } } });
    const [counter] = await till.app.savedPrinters(till.id);
    const NOT_ENABLED = 'This printer is not enabled';
    for (const order of [1, 2, 3])
      await till.app.enqueueDocuments(
        ticket('Soup', { dedupKey: `pos-fire:${order}`, printType: 'dine_in' }),
      );
    await till.app.setPrinterRole(till.id, 'kitchen', counter!.profile, false);
    await till.resume();
    expect(till.notices()).toEqual([expect.stringMatching(`^Counter · .*${NOT_ENABLED}`)]);
    till.app.clearNotices();
    await till.app.printDocument(receipt('Soup'));
    await till.rest().then(till.resume);
    expect(till.notices(), 'after it has printed a receipt').toEqual([]);

    await till.app.setPrinterRole(till.id, 'kitchen', counter!.profile, true);
    till.printers.unplug('counter');
    await till.rest().then(till.resume);
    expect(till.notices()).toEqual([expect.stringContaining('disconnected')]);
    await till.app.removePrinterDevice(till.id, counter!);
    await till.rest().then(till.resume);
    expect(till.notices()).toEqual([expect.stringContaining('Assign a kitchen printer in Settings')]);
  });

  test.each([
    { beside: 'no other', setUps: { kitchen: {} }, onBar: [], onSpare: ['Early', 'Fired', 'Late'] },
    {
      beside: 'another',
      setUps: { kitchen: {}, bar: {} },
      onBar: ['Early', 'Fired', 'Late'],
      onSpare: ['Fired', 'Late'],
    },
  ])(
    'prints once on each printer if one, beside $beside, breaks and is removed after a new one was set up',
    async ({ setUps, onBar, onSpare }) => {
      const till = await printingDevice(setUps);
      const [broken] = await till.app.savedPrinters(till.id);
      till.printers.unplug('kitchen');
      await till.app.enqueueDocuments(ticket('Early'));
      await till.resume();
      await till.app.setUpPrinter(till.printers, till.id, 'spare');
      await till.app.enqueueDocuments(ticket('Late'));
      await till.app.enqueueDocuments(ticket('Fired', { dedupKey: 'pos-fire:1' }));
      await till.resume();
      await till.app.removePrinterDevice(till.id, broken!);
      for (let pass = 0; pass < 2; pass++) await till.rest().then(till.resume);

      const titlesOn = (name: PrinterName) => till.printed(name).map((text) => text.split('\n')[0]);
      expect([titlesOn('bar').sort(), titlesOn('spare').sort()]).toEqual([onBar, onSpare]);
      expect(till.notices()).toEqual([]);
    },
  );

  test('is not lost if staff remove two silent printers in turn, and set each up again', async () => {
    const till = await printingDevice({ kitchen: {}, spare: {} });
    const printers = await till.app.savedPrinters(till.id);
    for (const name of ['kitchen', 'spare'] as const) till.printers.unplug(name);
    await till.app.enqueueDocuments(ticket('Soup'));
    await till.app.removePrinterDevice(till.id, printers[0]!);
    await till.resume();
    await till.app.setUpPrinter(till.printers, till.id, 'kitchen');
    await till.app.removePrinterDevice(till.id, printers[1]!);
    for (let pass = 0; pass < 2; pass++) await till.rest().then(till.resume);
    expect(till.printed()).toEqual([expect.stringContaining('Soup')]);
  });

  test('keeps its notice while its paper is in doubt, beside that of the printer, until staff have settled it', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.set('counter', { fault: 'interrupted' });
    for (const name of ['Soup', 'Pie']) await till.app.enqueueDocuments(ticket(name));
    await till.resume();
    till.printers.unplug('counter');
    await till.app.enqueueDocuments(ticket('Cake'));
    await till.resume();
    const IN_DOUBT = [1, 2].map((id) => expect.stringContaining(`open #${id} and choose`));
    expect(till.notices()).toEqual([...IN_DOUBT, expect.stringContaining('disconnected')]);
    await till.app.markJob(till.id, 1, 'confirmed');
    await till.app.markJob(till.id, 3, 'cancelled');
    await till.resume();
    expect(till.notices()).toEqual(IN_DOUBT.slice(1));
  });

  test('prints by itself on the printer’s return, also when the clock has been set back since', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.unplug('counter');
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 3_600_000 });
    await till.app.printDocument(ticket('Soup'));
    vi.useRealTimers();
    till.printers.plugIn('counter', { permitted: true });
    await till.resume();
    expect(till.printed()).toEqual(['Soup\nPrint job: 1']);
  });

  test('is taken up again after a restart, whichever way the order was paid', async () => {
    const till = await printingDevice({ counter: {} });
    const keys = ['cash-kitchen:1', 'pay-later-receipt:2', 'table-payment:3:kitchen', 'kds:4:0'];
    for (const dedupKey of keys) await till.app.enqueueDocuments(ticket('Soup', { dedupKey }));
    await till.restart();
    await till.resume();
    expect(await till.states()).toEqual(['sent', 'sent', 'sent', 'queued']);
  });

  test('asks for USB access once by itself, with one notice for the printer; staff can ask again', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.set('counter', { permitted: false });
    till.printers.android.accepts = false;
    for (const name of ['Soup', 'Pie']) await till.app.enqueueDocuments(ticket(name));
    for (let pass = 0; pass < 2; pass++) await till.rest().then(till.resume);
    expect(till.printers.android.asked).toHaveLength(1);
    expect(till.notices()).toEqual([expect.stringContaining('USB printer access is needed.')]);

    till.printers.android.accepts = true;
    expect(await till.app.sendJob(till.id, 1)).toMatchObject({ state: 'sent', attempts: 1 });
  });

  test('finds its printer among others of its model once their hub has had a power cut', async () => {
    const till = await printingDevice({ counter: { roles: ['receipt'] }, spare: { roles: ['kitchen'] } });
    for (const name of ['counter', 'spare'] as const) till.printers.unplug(name);
    for (const name of ['counter', 'spare'] as const) till.printers.plugIn(name);
    await till.app.enqueueDocuments(ticket('Soup'));
    await till.resume();
    expect(till.printed('spare')).toEqual(['Soup\nPrint job: 1']);
  });

  test('is never resent after a restart in the middle of its write, and its reprint is labelled', async () => {
    const till = await printingDevice({ counter: {} });
    till.printers.set('counter', { fault: 'stall' });
    await till.app.preparePaymentPrint(ticket('Soup'));
    await expect.poll(till.printed).toHaveLength(1);
    await till.restart();
    till.printers.set('counter', { fault: 'none' });
    const notices = async () => {
      await till.rest().then(till.resume);
      return till.app.noticeStore.get();
    };
    const IN_DOUBT = [
      {
        title: 'Kitchen ticket Soup',
        message: expect.stringContaining('Check whether the kitchen ticket printed.'),
      },
    ];
    expect(await notices()).toMatchObject(IN_DOUBT);
    till.app.clearNotices();
    expect(await notices(), 'after staff have dismissed it').toEqual([]);
    await till.restart();
    expect(await notices(), 'after another restart').toMatchObject(IN_DOUBT);
    expect(await till.app.printDocument(ticket('Soup'))).toMatchObject({
      state: 'unknown',
      error: 'App restarted during a send. Check the paper before reprinting.',
    });
    await expect(till.app.markJob(till.id, 1, 'cancelled')).rejects.toThrow('cannot be changed');

    await till.app.sendJob(till.id, (await till.app.reprintJob(till.id, 1, ' Torn ')).id);
    expect(till.printed().slice(1)).toEqual([
      '*** REPRINT ***\nOriginal print job: 1\nReason: Torn\nSoup\nPrint job: 2',
    ]);
    expect(await notices()).toEqual([]);
  });

  test('is resumed behind older jobs that are skipped, which follow on another printer once theirs is removed', async () => {
    const till = await printingDevice({ counter: {} });
    for (let n = 0; n < 25; n++) await till.app.enqueueDocuments(ticket(`Old ${n}`));
    const [counter] = await till.app.savedPrinters(till.id);
    await till.app.setPrinterRole(till.id, 'kitchen', counter!.profile, false);
    await till.app.setUpPrinter(till.printers, till.id, 'bar');
    for (let n = 0; n < 21; n++) await till.app.enqueueDocuments(ticket(`New ${n}`));

    await till.resume();
    expect([till.printed('counter').length, till.printed('bar').length]).toEqual([0, 20]);
    await till.app.removePrinterDevice(till.id, counter!);
    for (let pass = 0; pass < 2; pass++) await till.resume();
    expect([till.printed('counter').length, till.printed('bar').length]).toEqual([0, 46]);
  });
});

describe('a copy on demand', () => {
  test('is the document itself the first time, even after a cancelled try, and labelled from then on', async () => {
    const till = await printingDevice({ counter: {} });
    await till.app.preparePaymentPrint(receipt('Soup'));
    till.printers.set('counter', { paperOut: true });
    for (let press = 0; press < 2; press++) {
      await till.app.printReceiptCopy(receipt('Soup'));
      expect(await till.app.cancelFailedPrints(till.id)).toBe(1);
    }
    till.printers.set('counter', { paperOut: false });
    await till.app.printReceiptCopy(receipt('Soup'));
    await till.app.printReceiptCopy(receipt('Soup'));
    expect(till.printed()).toEqual([
      'Soup\nPrint job: 3',
      '*** REPRINT ***\nOriginal print job: 3\nReason: Requested copy\nSoup\nPrint job: 4',
    ]);
  });

  test('of a past transaction is always a new, labelled job', async () => {
    const till = await printingDevice({ counter: { roles: ['receipt'] } });
    await Promise.all([1, 2].map(() => till.app.printTransactionCopy(receipt('Soup'))));
    expect(till.printed()).toEqual([1, 2].map((id) => `*** REPRINT ***\nSoup\nPrint job: ${id}`));
    await expect(till.app.printTransactionCopy(ticket('Soup'))).rejects.toThrow(
      'Assign a kitchen ticket printer',
    );
  });
});

test('printing goes on after a power cut has damaged its database', async () => {
  const till = await printingDevice({});
  till.device.kill();
  writeFileSync(till.device.databasePath('korvel-printing.db'), 'torn '.repeat(5_000));
  await till.restart();
  await till.app.setUpPrinter(till.printers, till.id, 'counter');
  await till.app.printDocument(ticket('Soup'));
  expect(till.printed()).toHaveLength(1);
});
