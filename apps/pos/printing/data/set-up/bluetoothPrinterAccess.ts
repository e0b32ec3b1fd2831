import { isAppActive } from '@/platform/appState';
import { androidApiLevel, hasPermission, type Permission, requestPermission } from '@/platform/permissions';
import { duringSystemDialog } from '@/session/data/systemDialogs';
import { usb } from '../printers/nativePrinter';

/** Android 12 gave Bluetooth permissions of its own. Before it, scanning needed the location. */
const hasBluetoothPermissions = () => androidApiLevel() >= 31;

async function askFor(permission: Permission, refusal: string) {
  if (!(await duringSystemDialog(() => requestPermission(permission)))) throw new Error(refusal);
}

/** Makes sure that the app may connect to paired printers. */
export async function requestBluetoothAccess(): Promise<void> {
  if (!usb?.listBluetooth || !usb.connectBluetooth) {
    throw new Error('Install the updated Android Korvel build to enable Bluetooth printing.');
  }
  if (!hasBluetoothPermissions() || (await hasPermission('BLUETOOTH_CONNECT'))) return;
  if (!isAppActive()) throw new Error('Open Korvel to grant Bluetooth access.');
  await askFor(
    'BLUETOOTH_CONNECT',
    'Allow Nearby devices for Korvel in Android app settings, then try again.',
  );
}

/** Makes sure that the app may also scan and pair. */
export async function requestBluetoothDiscoveryAccess(): Promise<void> {
  await requestBluetoothAccess();
  if (!usb?.discoverBluetooth || !usb.pairBluetooth) {
    throw new Error('Install the updated Android build for in-app pairing.');
  }
  const permission = hasBluetoothPermissions() ? 'BLUETOOTH_SCAN' : 'ACCESS_FINE_LOCATION';
  if (!(await hasPermission(permission)))
    await askFor(permission, 'Allow Bluetooth discovery access, then scan again.');
}

export async function pairBluetoothPrinter(address: string): Promise<void> {
  await requestBluetoothDiscoveryAccess();
  await duringSystemDialog(async () => usb?.pairBluetooth?.(address));
}
