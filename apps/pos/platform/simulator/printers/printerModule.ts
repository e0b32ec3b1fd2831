/*
 * Stands in for the native printer module by answering its calls from the bench. Calls find a
 * printer by device id or Bluetooth address, check that it is attached, permitted and, where
 * needed, connected, and then pass the bytes to `writeBytes`. Attachment, permission and faults
 * live on the bench, where the panel can change them between any two calls; the module itself
 * remembers only Bluetooth connections. Permission comes from a question put to the user through
 * `tablet`, and HTML receipts are drawn there before they become printer bytes.
 */
import type { KorvelUsbPrinter } from '@/printing/data/printers/nativePrinter';
import { bluetoothDeviceId, type PrinterDevice } from '@/printing/model/printers/printerDevice';
import type { PrinterDriver } from '@/printing/model/printers/printerProfile';
import { encodeTicket } from '@/printing/model/printers/textTickets';
import { PAPER_DOTS } from '@/printing/model/receipt/receiptLayout';
import type { SystemQuestion } from '../systemPrompt';
import type { PrinterBench } from './printerBench';
import { type PrinterName, printerModels, printerNames } from './printerModels';
import { statusBytes, writeBytes } from './printerWrites';
import { type Bitmap, pageText, rasterBytes } from './rasterBytes';

/** What the module needs of the tablet around it. */
export type Tablet = {
  /**
   * Resolves to whether the question was accepted.
   */
  ask(question: SystemQuestion): Promise<boolean>;
  /**
   * `dots` is the paper's width in printer dots.
   */
  rasterise(html: string, dots: number): Promise<Bitmap>;
};

/** Not a printer, but on the same hub. */
const BARCODE_SCANNER: PrinterDevice = {
  id: '/dev/bus/usb/002/002',
  transport: 'usb',
  vendorId: 0x1209,
  productId: 0x8001,
  serial: null,
  permitted: false,
  supported: false,
  label: 'Barcode scanner',
  interfaceClasses: '3',
};

const COMPATIBILITY_TEST = ['KORVEL COMPATIBILITY TEST', '0123456789', 'END OF COMPATIBILITY TEST'];

const isBluetooth = (name: PrinterName) => printerModels[name].transport === 'bluetooth';
const bluetoothNames = printerNames.filter(isBluetooth);

/** The native printer module, over simulated printers. */
export function createPrinterModule(bench: PrinterBench, tablet: Tablet): Required<KorvelUsbPrinter> {
  const { stateOf } = bench;
  /** The open Bluetooth connections, each with the plug count at which it was made. */
  const connections = new Map<PrinterName, number>();
  // `plugIn` raises the plug count of a printer that was detached, so a connection made before
  // that no longer counts even though its entry is still in the map.
  const isConnected = (name: PrinterName) =>
    stateOf(name).attached && connections.get(name) === stateOf(name).plugCount;

  // USB ids change with each plugging in, as on Android. With eight printers, the counter starts
  // at 2 + 0 + 8 × 0 = 2, path "002", and becomes "010" after being plugged in again. Steps of
  // eight keep two printers from ever sharing a number. The other transports have ids that stay
  // the same.
  function idOf(name: PrinterName): string {
    const { transport, address = '' } = printerModels[name];
    if (transport !== 'usb')
      return transport === 'bluetooth' ? bluetoothDeviceId(address) : `builtin:${address}`;
    const number = 2 + printerNames.indexOf(name) + printerNames.length * stateOf(name).plugCount;
    return `/dev/bus/usb/001/${String(number).padStart(3, '0')}`;
  }

  // The serial stays hidden until access is granted. Until then the counter and the spare printer
  // differ only in their ids.
  function deviceOf(name: PrinterName): PrinterDevice {
    const { transport, address, vendorId, productId, serial, label } = printerModels[name];
    const { permitted } = stateOf(name);
    return {
      ...{ id: idOf(name), transport, address, vendorId, productId, label, permitted, supported: true },
      serial: permitted ? serial : null,
      ...(transport === 'usb' && { interfaceClasses: '7' }),
      ...(transport === 'bluetooth' && { connected: isConnected(name) }),
    };
  }

  // Android lists a paired printer whether or not it is switched on.
  const listed = () =>
    printerNames.filter((name) => stateOf(name)[isBluetooth(name) ? 'permitted' : 'attached']);
  // Searches listed printers only, so an id from before a replugging finds nothing, and neither
  // does a Bluetooth printer that is not paired.
  const withId = (deviceId: string) => listed().find((name) => idOf(name) === deviceId);
  // Asks for no pairing, because `pairBluetooth` has to find printers that are not paired yet.
  const inRange = (address: string) =>
    bluetoothNames.find((name) => printerModels[name].address === address && stateOf(name).attached);

  // Connects or throws. Connecting again is harmless: it just notes the current plug count.
  // `operation` only names the caller in the message.
  function connect(address: string, operation: string): PrinterName {
    const name = inRange(address);
    if (!name || !stateOf(name).permitted) {
      throw new Error(
        `Call to function 'KorvelUsbPrinter.${operation}' has been rejected. Could not connect to the Bluetooth serial printer.`,
      );
    }
    connections.set(name, stateOf(name).plugCount);
    return name;
  }

  // All refusals here come before any byte has moved, and each carries the `[USB_NOT_SENT]` tag to
  // say so. What can go wrong later is up to `writeBytes`.
  async function write(deviceId: string, driver: PrinterDriver, bytes: number[]) {
    const name = withId(deviceId);
    // The second test is for Bluetooth: a paired printer is still listed when it is switched off.
    if (!name || !stateOf(name).attached) throw new Error('[USB_NOT_SENT] The printer is not attached.');
    // A listed Bluetooth printer is already paired, so this concerns the other transports.
    if (!stateOf(name).permitted) {
      throw new Error("[USB_NOT_SENT] [USB_PERMISSION_REQUIRED] Accept Android's USB permission prompt.");
    }
    if (printerModels[name].driver !== driver)
      throw new Error('[USB_NOT_SENT] The printer needs another driver.');
    // The makers' libraries connect by themselves.
    if (isBluetooth(name) && driver === 'escpos' && !isConnected(name)) {
      throw new Error('[USB_NOT_SENT] The Bluetooth printer is not connected.');
    }
    return writeBytes(bench, name, bytes);
  }

  /** Shows Android's prompt, unless it has been accepted before. */
  async function obtainPermission(name: PrinterName, question: SystemQuestion): Promise<boolean> {
    if (stateOf(name).permitted) return true;
    // The printer may be unplugged while the prompt is open, so its state is read again after the
    // answer. Accepting then grants nothing.
    const granted = (await tablet.ask(question)) && stateOf(name).attached;
    bench.set(name, { permitted: granted });
    return granted;
  }

  async function disconnectBluetooth(address: string) {
    const name = inRange(address);
    // A printer out of range needs no entry removed, as `isConnected` already denies it.
    if (name) connections.delete(name);
  }

  return {
    list: async () => [...listed().map(deviceOf), BARCODE_SCANNER],
    listBluetooth: async () => listed().filter(isBluetooth).map(deviceOf),
    // Finds what is switched on, paired or not, whereas `listBluetooth` gives what is paired,
    // switched on or not.
    discoverBluetooth: async () => bluetoothNames.filter((name) => stateOf(name).attached).map(deviceOf),

    async requestAccess(deviceId) {
      const name = withId(deviceId);
      // An id that is no longer listed counts as a refusal, without a prompt. So does the barcode
      // scanner's, which belongs to no printer.
      if (!name) return false;
      const text = `Allow Korvel to access ${printerModels[name].label}?`;
      return obtainPermission(name, { text, accept: 'OK', decline: 'Cancel' });
    },
    async permissionDiagnostics(deviceId) {
      const name = withId(deviceId);
      return `device=${deviceId};attached=${Boolean(name)};permitted=${Boolean(name && stateOf(name).permitted)}`;
    },
    async pairBluetooth(address) {
      const name = inRange(address);
      if (!name) throw new Error('The Bluetooth printer did not answer. Check its power and try again.');
      const question = { text: `Pair with ${printerModels[name].label}?`, accept: 'Pair', decline: 'Cancel' };
      // A printer that is already paired passes without a question. One that went out of range
      // during the prompt ends up here as well.
      if (!(await obtainPermission(name, question))) throw new Error('Bluetooth pairing was cancelled.');
    },

    // Resolves to true or rejects, never to false, because `connect` returns a name that is not
    // empty.
    connectBluetooth: async (address) => Boolean(connect(address, 'connectBluetooth')),
    connectSprtBluetooth: async (address) => Boolean(connect(address, 'connectSprtBluetooth')),
    disconnectBluetooth,
    // Asking for the status also opens the connection, and it rejects if that fails.
    bluetoothStatus: async (address) => ({
      bytes: statusBytes(stateOf(connect(address, 'bluetoothStatus'))),
    }),
    async bluetoothCompatibilityTest(address) {
      const name = connect(address, 'bluetoothCompatibilityTest');
      const ticket = encodeTicket(COMPATIBILITY_TEST, printerModels[name].width, false);
      // The connection is closed whether the write succeeds or fails. The status below is taken
      // from the bench afterwards, so it needs no connection.
      const { bytesSent } = await writeBytes(bench, name, ticket).finally(() => disconnectBluetooth(address));
      return { bytesSent, status: { bytes: statusBytes(stateOf(name)) } };
    },

    // The page's text goes along with its dots, since the bench reads printouts from text and
    // captions and not from the picture.
    renderReceiptHtml: async (html, width, cut) =>
      rasterBytes(await tablet.rasterise(html, PAPER_DOTS[width]), pageText(html), cut),
    write: (deviceId, bytes) => write(deviceId, 'escpos', bytes),
    writeSprt: (deviceId, bytes) => write(deviceId, 'sprt', bytes),
    writeEpson: (address, bytes) => write(bluetoothDeviceId(address), 'epson-tm-m30iii', bytes),

    async openDrawer() {
      // Sends no bytes, so no entry is added to the paper. Any fault at all leaves the drawer shut
      // and the outcome unknown.
      const { attached, fault } = stateOf('builtin');
      if (!attached || fault !== 'none') return { state: 'unknown' };
      bench.set('builtin', { drawerOpen: true });
      return { state: 'sent' };
    },
  };
}
