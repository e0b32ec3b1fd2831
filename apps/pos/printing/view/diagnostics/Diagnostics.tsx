/*
 * Lists the diagnostics and, when one is pressed, opens a dialog for choosing the printer to run
 * it on. The press first reads the saved printers and then sets them together with the diagnostic,
 * so the dialog mounts with its list complete. Nothing is printed from here; the dialog does that.
 */
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { useState } from 'react';
import { View } from 'react-native';
import { useTill } from '@/session/view/useTill';
import { savedPrinters } from '../../data/printers/savedPrinterStore';
import type { DocumentKind } from '../../model/documents/printDocument';
import type { SavedPrinter } from '../../model/printers/printerProfile';
import { PageButton } from '../controls/buttons';
import { FramedList, listStyles, PrinterTile, RowTitles } from '../controls/lists';
import { Caption } from '../controls/texts';
import { PrintingSection } from '../settings/PrintingSection';
import { ConnectionDetails } from './ConnectionDetails';
import { DIAGNOSTICS, type Diagnostic } from './diagnosticRows';
import { PrinterSelection } from './PrinterSelection';

/**
 * `loaded` holds the buttons back until the caller is ready. `kind` sets the caption, where all
 * but kitchen read as customer copies, and goes on to the dialog.
 */
export function Diagnostics({ kind, loaded }: { kind: DocumentKind; loaded: boolean }) {
  const { restaurant } = useTill();
  // The printers are those of the moment of the press. Closing sets null and unmounts the dialog,
  // so the next press reads them again; a failed read leaves this null and opens nothing.
  const [opened, setOpened] = useState<{ diagnostic: Diagnostic; printers: SavedPrinter[] } | null>(null);

  return (
    <PrintingSection
      title="Test & diagnostics"
      description="Check receipt quality, test the cash drawer or troubleshoot a connection."
    >
      <Caption>{kind === 'kitchen' ? 'KITCHEN TICKETS' : 'CUSTOMER COPIES'}</Caption>
      <FramedList>
        {DIAGNOSTICS.map((diagnostic) => (
          <View key={diagnostic.title} style={listStyles.row}>
            <PrinterTile />
            <RowTitles title={diagnostic.title} detail={diagnostic.description} />
            <PageButton
              icon={PrinterIcon}
              label={
                diagnostic.test ? `Print ${diagnostic.title.toLowerCase()} test` : 'Cash drawer diagnostics'
              }
              disabled={!loaded}
              action={async () => setOpened({ diagnostic, printers: await savedPrinters(restaurant.id) })}
            />
          </View>
        ))}
      </FramedList>
      <ConnectionDetails />
      {opened && <PrinterSelection {...opened} kind={kind} onClose={() => setOpened(null)} />}
    </PrintingSection>
  );
}
