import { beforeEach, expect, test, vi } from 'vitest';
import {
  type PrinterName,
  printerModels,
  printerNames,
  profileOf,
} from '@/platform/simulator/printers/printerModels';
import type { Restaurant } from '@/session/model/account';
import { discoverablePrinters } from '../../model/printers/printerDevice';
import { printerProfileIdentity } from '../../model/printers/printerProfile';
import { statusSentence } from '../../model/printers/printerStatus';
import { defaultReceiptDesign } from '../../model/receipt/receiptDesign';
import { printingDevice } from '../../testing/printingDevice';

const android = vi.hoisted(() => ({ level: 34, grants: true, asked: [] as string[] }));

vi.mock('@/platform/permissions', () => ({
  androidApiLevel: () => android.level,
  hasPermission: async (permission: string) => android.grants && android.asked.includes(permission),
  requestPermission: async (permission: string) => android.asked.push(permission) > 0 && android.grants,
}));

beforeEach(() => {
  Object.assign(android, { level: 34, grants: true, asked: [] });
  vi.spyOn(console, 'info').mockReturnValue();
});

const restaurant = { id: 'here', name: 'The Copper Pot', friendlyId: 'POT-1' } as Restaurant;

async function withPrinter(name?: PrinterName) {
  const till = await printingDevice(name ? { [name]: {} } : {});
  const subject = { restaurant, kind: 'receipt' as const, profile: profileOf(name ?? 'counter') };
  return {
    ...till,
    subject,
    tests: await import('./testPrints'),
    connections: await import('./printerConnections'),
  };
}

test.each(printerNames)('every diagnostic prints on the %s printer', async (name) => {
  const { tests, subject, printed, printers, states } = await withPrinter(name);
  const { transport, driver } = printerModels[name];

  expect(await tests.testLayout(subject)).toBe('Sent to printer · #1.');
  expect(await tests.testZReport(subject)).toBe('Sent to printer · #2.');
  expect(await tests.testImage(subject)).toContain(`(${printers.writes().at(-1)?.length} bytes)`);
  await tests.testFullTicket(subject);
  const basic = await tests.testBasicText(subject);
  expect(basic.includes('Printer replied: online; cover closed; paper present')).toBe(
    transport === 'bluetooth' && driver === 'escpos',
  );
  expect(printed()).toEqual([
    expect.stringMatching(/TEST TRANSACTION.*Regular Lamb Shish.*£22\.50/s),
    expect.stringMatching(/Before refunds {2}£999,999\.99.*NET % {2}0\.0%.*END OF Z-REPORT/s),
    expect.stringMatching(/Image line 20 of 20\nEND OF IMAGE TEST/),
    expect.stringMatching(/DELIVERY #245.*Print job: SAMPLE.*END OF FULL TICKET TEST/s),
    expect.stringContaining('END OF KORVEL TEST'),
  ]);
  expect(printers.printouts().map(({ cut }) => cut)).toEqual([true, true, false, false, false]);
  expect(await states()).toEqual(['sent', 'sent', 'sent']);

  const compatibility = await tests.testBluetoothCompatibility(subject).catch(String);
  expect(compatibility).toContain(
    transport === 'bluetooth' ? 'Status reply: 12 12 12 12.' : 'Select a Bluetooth printer',
  );
});

test('the full ticket keeps the line that staff look for in a style without a footer', async () => {
  const { app, tests, subject, printed } = await withPrinter('counter');
  await app.saveReceiptDesign(
    'here',
    'kitchen',
    { ...defaultReceiptDesign, hideFooter: true },
    'Short',
    printerProfileIdentity(subject.profile),
  );
  await tests.testFullTicket(subject);
  expect(printed()).toEqual([expect.stringMatching(/END OF FULL TICKET TEST$/)]);
  expect(printed()[0]).not.toContain('Print job');
});

test('a page that the printer took only half of is not reported as sent, nor one that Android kept back', async () => {
  const { tests, subject, printers } = await withPrinter('counter');
  printers.set('counter', { fault: 'partial' });
  for (const run of [tests.testImage, tests.testFullTicket]) {
    await expect(run(subject)).rejects.toThrow('Diagnostic delivery was incomplete.');
  }
  printers.set('counter', { permitted: false });
  printers.android.accepts = false;
  expect(await tests.testImage(subject)).toBe('USB access was not granted.');
});

test.each([
  [[0x1a, 0x56, 0x12, 0x72], 'Printer replied: offline; cover open; paper empty; error reported.'],
  [[0x12, 0x12, 0x12], 'No complete ESC/POS status reply (12 12 12).'],
  [[0x12, 0x12, 0x12, 0x03], 'No complete ESC/POS status reply (12 12 12 03).'],
  [[], 'No complete ESC/POS status reply (no response).'],
])('the status bytes %j', (bytes, sentence) => expect(statusSentence(bytes)).toBe(sentence));

test.each([
  ['bluetooth', 34, true, ['BLUETOOTH_CONNECT', 'BLUETOOTH_SCAN'], 'SPRT-P58'],
  ['bluetooth', 34, false, ['BLUETOOTH_CONNECT'], 'Allow Nearby devices'],
  ['bluetooth', 30, true, ['ACCESS_FINE_LOCATION'], 'SPRT-P58'],
  ['bluetooth', 30, false, ['ACCESS_FINE_LOCATION'], 'Allow Bluetooth discovery access'],
  ['builtin', 34, true, ['BLUETOOTH_CONNECT'], 'SUNMI'],
] as const)(
  'a scan for %s at API level %i, granted: %s',
  async (transport, level, grants, asked, outcome) => {
    Object.assign(android, { level, grants });
    const { connections, printers } = await withPrinter();
    printers.plugIn('builtin');
    expect(await connections.scanForPrinters(transport).then(JSON.stringify, String)).toContain(outcome);
    expect(android.asked).toEqual(asked);
    expect((await import('@/session/data/systemDialogs')).systemDialogPending()).toBe(false);
  },
);

test.each([
  ['counter', 'sprt', { serial: 'C80-0001', driver: undefined }],
  ['bar', 'auto', { driver: 'sprt' }],
  ['mobile', 'sprt', { transport: 'bluetooth', driver: 'sprt' }],
  ['terrace', 'auto', { driver: 'sprt' }],
  ['pass', 'auto', { driver: undefined }],
  ['builtin', 'auto', { transport: 'builtin', address: 'sunmi' }],
] as const)('connecting the %s printer as %s', async (name, type, profile) => {
  const { connections, printers } = await withPrinter();
  printers.plugIn(name);
  const { transport, label } = printerModels[name];
  const found = (await connections.scanForPrinters(transport)).find((device) => device.label === label);
  expect(await connections.connectFoundPrinter(found!, type)).toMatchObject(profile);
});

test('a printer that is found again keeps its settings', async () => {
  const { app, id, connections, printers } = await withPrinter();
  const settings = { width: 58, drawerAutoOpen: true } as const;
  await app.savePrinterDevice(id, 'Till', { ...profileOf('counter'), ...settings });
  // After a power cut Android hides which of two like printers is which.
  printers.plugIn('counter');
  printers.plugIn('spare');
  const found = discoverablePrinters(await connections.scanForPrinters('usb'), await app.savedPrinters(id));
  await app.savePrinterDevice(id, 'Till', await connections.connectFoundPrinter(found[0]!, 'auto'));
  expect(await app.savedPrinters(id)).toMatchObject([{ profile: settings }]);
});
