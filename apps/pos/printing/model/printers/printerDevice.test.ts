import { expect, test } from 'vitest';
import { profileOf } from '@/platform/simulator/printers/printerModels';
import { discoverablePrinters, type PrinterDevice, printerDriver, selectPrinter } from './printerDevice';
import { isPrinterProfile, type PrinterProfile } from './printerProfile';

const [counter, spare, mobile] = [profileOf('counter'), profileOf('spare'), profileOf('mobile')];

const deviceOf = (profile: PrinterProfile, change?: Partial<PrinterDevice>) =>
  ({
    ...profile,
    id: String(profile.serial),
    label: '',
    permitted: true,
    supported: true,
    ...change,
  }) as PrinterDevice;

test.each([
  [{ ...counter, serial: null, somethingNew: 1 }, true],
  [{ ...counter, serial: undefined }, false],
  [{ ...counter, driver: 'epson-tm-m30iii' }, false],
  [{ ...counter, feedLines: 9 }, false],
  [{ ...counter, excludedPrintTypes: ['z-report'] }, false],
  [{ ...mobile, address: '0a:00:00:00:58:01' }, false],
  [{ ...profileOf('builtin'), driver: 'sprt' }, false],
])('profile %# is valid: %2$s', (profile, isValid) => {
  expect(isPrinterProfile(profile)).toBe(isValid);
});

test.each([
  ['SPRT-P58', 'sprt'],
  ['SPRTX', 'escpos'],
  ['tm-m30iii_1', 'epson-tm-m30iii'],
])('a Bluetooth printer called %s gets the %s driver', (label, driver) => {
  expect(printerDriver(mobile, deviceOf(mobile, { label }))).toBe(driver);
});

test('printers of one model are told apart by serial, and never guessed', () => {
  const both = [deviceOf(counter), deviceOf(spare)];
  const unread = deviceOf(counter, { serial: null, permitted: false });
  expect(selectPrinter(both, spare)).toBe(both[1]);
  expect(selectPrinter([unread], spare)).toBe(unread);
  expect(() => selectPrinter(both, { ...counter, serial: null })).toThrow('ambiguous or changed');
  expect(() => selectPrinter([deviceOf(counter)], spare)).toThrow('ambiguous or changed');
  expect(() => selectPrinter([], spare)).toThrow('disconnected');

  const saved = [{ id: '', name: 'Counter', profile: counter }];
  expect(discoverablePrinters([...both, deviceOf(mobile, { supported: false })], saved)).toEqual([both[1]]);
});
