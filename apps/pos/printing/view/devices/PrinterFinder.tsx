/*
 * Lets staff scan for printers by a chosen transport and connect one of the results. The last
 * scan, its results and the Bluetooth type are held by the caller and arrive as props, so the only
 * state kept here is whether the scan menu is open. Scanning and connecting both go through `run`.
 * The transport of the last scan decides whether the Bluetooth type and pairing advice appear, and
 * which text stands in for an empty result.
 */
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { useState } from 'react';
import { View } from 'react-native';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { PillTabs } from '@/ui/tabs/PillTabs';
import { BLUETOOTH_PRINTER_TYPES, type Transport } from '../../data/set-up/printerConnections';
import { connectionLine } from '../../model/printers/connectionLine';
import { FramedList, MutedIcon } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { PanelScroll } from '../controls/PrintingModalPanel';
import { Caption, Hint } from '../controls/texts';
import { GuideLine } from './GuideLine';
import { PrinterRow } from './PrinterRow';
import type { PrinterDevicesState } from './usePrinterDevices';

/**
 * An entry without a transport is listed but disabled. The label doubles as the key of the menu
 * option, so no two may be alike.
 */
const SCANS: { label: string; transport?: Transport }[] = [
  { label: 'Scan USB', transport: 'usb' },
  { label: 'Scan network (coming soon)' },
  { label: 'Bluetooth', transport: 'bluetooth' },
  { label: 'Built-in printer', transport: 'builtin' },
];

/**
 * The `Record` type demands a text for each transport, so a new one does not compile until it has
 * its own here.
 */
const NOTHING_NEW: Record<Transport, string> = {
  usb: 'No new USB printers found. Saved printers are already listed in Settings.',
  bluetooth:
    'No new Bluetooth devices found. Put the printer in pairing mode and scan again. Saved printers are already listed in Settings.',
  builtin:
    'No new SUNMI built-in printer found. A supported SUNMI device and the updated Android build are required. Saved printers are already listed in Settings.',
};

const MENU_FRAME = { width: 330, maxWidth: '90%' } as const;

function ScanButton({ scan }: { scan(transport: Transport): Promise<void> }) {
  const { busy, run } = useOperations();
  const [isMenuOpen, setMenuOpen] = useState(false);
  const options = SCANS.map(({ label, transport }) => ({
    key: label,
    label,
    disabled: !transport,
    // The menu closes before the scan starts, so the button behind it is in view with its progress
    // label. The test of `transport` also narrows its type for `scan`, and makes an entry without
    // one do nothing.
    onPress() {
      setMenuOpen(false);
      if (transport) void run(() => scan(transport));
    },
  }));
  return (
    <>
      <SettingsActionButton
        label={busy ? 'Searching / connecting…' : 'Scan for printers'}
        icon={<MutedIcon icon={PrinterIcon} />}
        disabled={busy}
        onPress={() => setMenuOpen(true)}
      />
      <PosModal visible={isMenuOpen} onClose={() => setMenuOpen(false)}>
        <View style={MENU_FRAME}>
          <PosActionMenuPanel options={options} />
        </View>
      </PosModal>
    </>
  );
}

/**
 * `results` has three cases. It is null before a scan, during one and after one that failed, which
 * shows the prompt to scan; it is [] when a scan ended with nothing new, which shows the text for
 * that transport; otherwise it gives the rows. `!results?.length` holds for both null and [], and
 * the inner test then tells them apart.
 */
export function PrinterFinder({
  transport,
  results,
  bluetoothType,
  setBluetoothType,
  scan,
  connect,
}: PrinterDevicesState['finder']) {
  const { busy, run } = useOperations();
  // True from the moment a Bluetooth scan starts, because the transport is stored before the
  // search begins; the pairing advice can thus be read while it runs. The chosen printer type is
  // used when connecting and not when scanning, so changing it needs no new scan.
  const isBluetooth = transport === 'bluetooth';
  return (
    <PanelScroll>
      <ScanButton scan={scan} />
      {isBluetooth && (
        <>
          <PillTabs
            equalWidth
            label="Bluetooth printer type"
            options={BLUETOOTH_PRINTER_TYPES}
            value={bluetoothType}
            onChange={setBluetoothType}
            disabled={busy}
          />
          <Hint>For an SPRT printer with a generic Bluetooth name, choose SPRT before selecting it.</Hint>
        </>
      )}
      <Caption>RESULTS</Caption>
      {isBluetooth && (
        <Hint>
          Put your printer in Bluetooth pairing mode, then scan. Select it and accept Android’s pairing
          prompt. Nearby devices may not be printers—select only your receipt printer. Use one connection per
          printer to avoid duplicate copies.
        </Hint>
      )}
      <FramedList>
        {results?.map((device) => (
          <PrinterRow
            key={device.id}
            name={device.label}
            connection={connectionLine(device)}
            onPress={() => run(() => connect(device))}
          />
        ))}
        {!results?.length && (
          <Hint align="center" style={{ padding: 28 }}>
            {results ? NOTHING_NEW[transport] : 'Scan to discover printers.'}
          </Hint>
        )}
      </FramedList>
      <GuideLine />
    </PanelScroll>
  );
}
