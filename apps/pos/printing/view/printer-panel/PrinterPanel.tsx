/*
 * Assembles the settings panel of one printer and owns the saving that its sections share. Changes
 * go through `save`, which writes them and then calls `changed` from the devices state. Bluetooth
 * controls appear only for that transport, and the receipt editor is laid over the panel while an
 * edit request is set. Removing the printer also closes the panel.
 */
import { useState } from 'react';
import { hasWebView } from '@/platform/InlinePage';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { showNotices } from '@/ui/notices/showNotices';
import { PillTabs } from '@/ui/tabs/PillTabs';
import {
  type PrinterPaperSettings,
  removePrinterDevice,
  savePrinterPaper,
} from '../../data/printers/savedPrinterStore';
import {
  BLUETOOTH_PRINTER_TYPES,
  type BluetoothPrinterType,
  driverOfType,
  endBluetoothLink,
  setBluetoothLink,
} from '../../data/set-up/printerConnections';
import type { ListedPrinter } from '../../data/set-up/printerOverview';
import { connectionLine } from '../../model/printers/connectionLine';
import { PanelButton } from '../controls/buttons';
import { DrawerSettings, testDrawer } from '../controls/DrawerSettings';
import { PanelScroll } from '../controls/PrintingModalPanel';
import { Hint, Subheading } from '../controls/texts';
import type { PrinterDevicesState } from '../devices/usePrinterDevices';
import { ReceiptEditor } from '../receipt-editor/ReceiptEditor';
import type { EditRequest } from '../receipt-editor/useReceiptDesigns';
import { PaperSettings } from './PaperSettings';
import { ReceiptStylesSettings } from './ReceiptStylesSettings';
import { RoleSettings } from './RoleSettings';

export interface PrinterPanelProps {
  printer: ListedPrinter;
  devices: PrinterDevicesState;
}

/**
 * Any driver other than `sprt` is shown as `auto`, so a profile without a driver still has a
 * selected tab. The connect button asks for the opposite of the present state and refreshes the
 * devices whether or not that succeeds.
 */
function BluetoothSettings({
  printer,
  devices,
  save,
}: PrinterPanelProps & { save(changes: Partial<PrinterPaperSettings>): Promise<void> }) {
  const { busy, run } = devices.operations;
  const { profile, connected } = printer;

  // The link is ended before the new driver is stored. If ending it fails, the save is skipped and
  // the old driver stays selected.
  async function changeType(type: BluetoothPrinterType) {
    // The next print connects again, with the chosen driver.
    await endBluetoothLink(profile);
    await save({ driver: driverOfType(type) });
  }

  return (
    <>
      <Subheading>Printer type</Subheading>
      <PillTabs
        equalWidth
        label="Printer type"
        options={BLUETOOTH_PRINTER_TYPES}
        value={profile.driver === 'sprt' ? 'sprt' : 'auto'}
        disabled={busy}
        onChange={(type) => run(() => changeType(type))}
      />
      <Hint>Choose SPRT if the Bluetooth name does not identify your SPRT printer.</Hint>
      <PanelButton
        label={connected ? 'Disconnect' : 'Connect'}
        action={() => setBluetoothLink(profile, !connected, devices.attached).finally(devices.refresh)}
      />
    </>
  );
}

/** One printer's settings. Every control saves at once. */
export function PrinterPanel({ printer, devices }: PrinterPanelProps) {
  const { restaurantId, changed, operations } = devices;
  const { profile } = printer;
  // True during a drag on the paper feed slider; it suspends the panel's scrolling.
  const [isSliding, setSliding] = useState(false);
  // Null while the editor is closed. A request without a style starts a new one of the given kind.
  const [editing, setEditing] = useState<EditRequest | null>(null);

  // `changed` runs only after the write succeeded, and its promise is part of the result, so a
  // caller that waits for `save` also waits for it.
  const save = (changes: Partial<PrinterPaperSettings>) =>
    savePrinterPaper(restaurantId, printer, changes).then(changed);

  // The editor needs a web view. On a build without one, staff get a notice and `editing` stays
  // null.
  function openEditor(request: EditRequest) {
    if (hasWebView) return setEditing(request);
    showNotices([
      {
        kind: 'info',
        title: 'App update required',
        message: 'Install the new POS build to use the receipt editor.',
      },
    ]);
  }

  // Hides the editor at once and then calls `changed` as a guarded operation, without holding up
  // the closing.
  function closeEditor() {
    setEditing(null);
    void operations.run(changed);
  }

  // Deleting the stored printer comes first: if that fails, the link stays and the panel remains
  // open. A failure to end the link still reaches the caller, but only after the `finally` block
  // has closed the panel.
  async function remove() {
    await removePrinterDevice(restaurantId, printer);
    try {
      await endBluetoothLink(profile);
    } finally {
      // The printer is gone, whatever became of its link.
      devices.open(null);
      // Runs after the panel is closed, so the panel does not linger on a printer that has left
      // the list.
      await changed();
    }
  }

  return (
    <>
      <PanelScroll scrollEnabled={!isSliding}>
        <Hint>{connectionLine(profile)}</Hint>
        {profile.transport === 'bluetooth' && (
          <BluetoothSettings printer={printer} devices={devices} save={save} />
        )}
        <RoleSettings printer={printer} devices={devices} />
        <ReceiptStylesSettings restaurantId={restaurantId} printerId={printer.id} onEdit={openEditor} />
        <PaperSettings profile={profile} save={save} onSlidingChange={setSliding} />
        <Subheading>Cash drawer</Subheading>
        <Hint>
          {profile.transport === 'builtin'
            ? 'For a cash drawer connected directly to a supported SUNMI terminal.'
            : 'For a cash drawer connected to this printer’s drawer port.'}
        </Hint>
        <DrawerSettings profile={profile} save={save} />
        <PanelButton label="Open drawer" action={() => testDrawer(profile)} />
        <SettingsActionButton
          label="Rename printer"
          busy={operations.busy}
          onPress={() => devices.startNaming(printer)}
        />
        <PanelButton label="Remove printer" action={remove} />
      </PanelScroll>
      {editing && (
        <ReceiptEditor
          request={editing}
          printerId={printer.id}
          printerWidth={profile.width}
          onClose={closeEditor}
        />
      )}
    </>
  );
}
