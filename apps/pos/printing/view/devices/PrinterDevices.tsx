/*
 * Lists the saved printers by whether they are connected, and shows one modal at a time above
 * them: the naming panel, one printer's panel or the finder. All state comes from a single call of
 * `usePrinterDevices`, whose operations are handed down by context to the rows and panels.
 * Pressing a row or the find button sets what is open, and the modal works out its content from
 * that and from the printer being named.
 */
import { View } from 'react-native';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { FramedList, listStyles } from '../controls/lists';
import { OperationsContext } from '../controls/operations';
import { PrintingModal, PrintingModalPanel } from '../controls/PrintingModalPanel';
import { Caption, Hint, Subheading } from '../controls/texts';
import { PrinterPanel } from '../printer-panel/PrinterPanel';
import { GuideLine } from './GuideLine';
import { NamingPanel } from './NamingPanel';
import { PrinterFinder } from './PrinterFinder';
import { SavedPrinterRow } from './PrinterRow';
import { type PrinterDevicesState, usePrinterDevices } from './usePrinterDevices';

const GROUPS = [
  { caption: 'CONNECTED', connected: true },
  { caption: 'DISCONNECTED', connected: false },
];

/**
 * Naming wins over the selected printer, and that over the finder. Since naming leaves what is
 * open untouched, cancelling it falls back to the panel beneath: a printer just found is named
 * while the finder is open, so the finder returns with its results. The key on `PrinterPanel`
 * gives each printer a panel with its own fresh state.
 */
function DevicesModal({ devices }: { devices: PrinterDevicesState }) {
  const { naming, selected, isFinding, leaveNaming } = devices;
  const { busy } = devices.operations;
  const close = () => devices.open(null);
  // An open id that matches no listed printer leaves `selected` undefined, so the modal goes away
  // by itself when its printer drops out of the list.
  if (!naming && !selected && !isFinding) return null;
  return (
    <PrintingModal busy={busy} onClose={naming ? leaveNaming : close}>
      {naming ? (
        <NamingPanel {...naming} save={devices.saveName} onCancel={leaveNaming} />
      ) : (
        <PrintingModalPanel
          insetContent
          title={selected?.name ?? 'Find your printer'}
          busy={busy}
          onClose={close}
        >
          {selected ? (
            <PrinterPanel key={selected.id} printer={selected} devices={devices} />
          ) : (
            <PrinterFinder {...devices.finder} />
          )}
        </PrintingModalPanel>
      )}
    </PrintingModal>
  );
}

interface PrinterDevicesProps {
  restaurantId: string;
  /** After each change of the saved printers or their settings. */
  onChange(): void;
}

/** The printers saved on this device, and the way to new ones. */
export function PrinterDevices({ restaurantId, onChange }: PrinterDevicesProps) {
  // Must stay the only call in this section: a second one would hold its own `opened`, and the
  // modal would not react to the rows.
  const devices = usePrinterDevices(restaurantId, onChange);
  const { printers, operations, loaded, open } = devices;
  return (
    <OperationsContext value={operations}>
      <Subheading>Printers</Subheading>
      {GROUPS.map(({ caption, connected }) => {
        const members = printers.filter((printer) => printer.connected === connected);
        // An empty group takes its caption with it. With two printers, both connected, only
        // CONNECTED is shown. Before the first load both groups are empty too, which is why the
        // hint below also asks for `loaded`.
        if (members.length === 0) return null;
        return (
          <View key={caption} role="group" aria-label={caption} style={listStyles.stack}>
            <Caption>{caption}</Caption>
            <FramedList>
              {members.map((printer) => (
                <SavedPrinterRow
                  key={printer.id}
                  printer={printer}
                  onPress={() => open({ printerId: printer.id })}
                />
              ))}
            </FramedList>
          </View>
        );
      })}
      {loaded && printers.length === 0 && <Hint>No printers saved. Discover a printer to get started.</Hint>}
      <SettingsActionButton label="Find your printer" busy={operations.busy} onPress={() => open('finder')} />
      <GuideLine />
      <DevicesModal devices={devices} />
    </OperationsContext>
  );
}
