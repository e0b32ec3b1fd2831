/*
 * Runs one diagnostic on a printer picked from a list. If the diagnostic has a `test`, pressing a
 * printer prints at once, and a box below shows the progress and then the answer. If it has none,
 * pressing only picks the printer whose cash drawer settings and open button appear below the
 * list. The dialog works on its own copy of the printers, so a drawer setting is written both to
 * the store and to that copy.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { useTill } from '@/session/view/useTill';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { showLargeFailure } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { type PrinterPaperSettings, savePrinterPaper } from '../../data/printers/savedPrinterStore';
import { runTestPrint, type TestPrint } from '../../data/set-up/testPrints';
import type { DocumentKind } from '../../model/documents/printDocument';
import { shortConnectionLine } from '../../model/printers/connectionLine';
import type { SavedPrinter } from '../../model/printers/printerProfile';
import { PageButton } from '../controls/buttons';
import { DrawerSettings, testDrawer } from '../controls/DrawerSettings';
import { FramedList, listStyles, PrinterTile, RowTitles } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { PanelScroll, PrintingModal, PrintingModalPanel } from '../controls/PrintingModalPanel';
import { Hint, Subheading } from '../controls/texts';
import type { Diagnostic } from './diagnosticRows';

const TEST_FAILED = 'Printer test failed.';

/**
 * `running` changes just the heading and the spinner. `aria-live` has screen readers announce the
 * text when it goes from sending to the outcome, and `selectable` lets staff copy it.
 */
function Result({ text, running }: { text: string; running: boolean }) {
  const { colors } = useTheme();
  return (
    <FramedList>
      <View style={[listStyles.stack, { padding: 14 }]}>
        <View style={[layout.row, listStyles.stack]}>
          {running && <TinySpinner size={16} color={colors.primaryText} />}
          <Subheading>{running ? 'Running diagnostic' : 'Diagnostic result'}</Subheading>
        </View>
        <Text selectable aria-live="polite" size={14} lineHeight={20}>
          {text}
        </Text>
      </View>
    </FramedList>
  );
}

interface PrinterSelectionProps {
  diagnostic: Diagnostic;
  /** As they were when the dialog opened. */
  printers: SavedPrinter[];
  /**
   * Passed on to the test print; it does not narrow the list of printers.
   */
  kind: DocumentKind;
  onClose(): void;
}

/** Runs one diagnostic on the printer that staff choose. */
export function PrinterSelection({
  diagnostic: { title, test },
  kind,
  onClose,
  ...opened
}: PrinterSelectionProps) {
  const { restaurant } = useTill();
  const { busy, run } = useOperations();
  // Starts from the prop and then goes its own way, so that a saved drawer setting shows without
  // another read of the store.
  const [printers, setPrinters] = useState(opened.printers);
  // An id, because `saveDrawer` puts a new object in place of the changed printer: the lookup
  // below finds that one, where a kept object would still show the old settings.
  const [drawerPrinterId, setDrawerPrinterId] = useState<string | null>(null);
  const [result, setResult] = useState('');
  const drawerPrinter = printers.find(({ id }) => id === drawerPrinterId);

  // Catches its own failure, so the error does not reach `run` and the notice shown is the one
  // raised here.
  async function print(chosen: TestPrint, { name, profile }: SavedPrinter) {
    // Kept so that the answer can be added beneath it. For 'Basic text' on a printer named Bar the
    // box first reads 'Sending basic text to Bar…', then the same line, a blank one and what the
    // test returned.
    const sending = `Sending ${title.toLowerCase()} to ${name}…`;
    setResult(sending);
    try {
      setResult(`${sending}\n\n${await runTestPrint(title, chosen, { restaurant, kind, profile })}`);
    } catch (error) {
      showLargeFailure(
        'Printer test failed',
        customerErrorMessage(errorMessage(error, TEST_FAILED)),
        TEST_FAILED,
      );
      // An empty text hides the result box, so a failed test leaves no line that still says it is
      // sending.
      setResult('');
    }
  }

  // The store is written first; if that rejects, the list here keeps the old settings. `changes`
  // need hold only the fields that differ.
  async function saveDrawer(printer: SavedPrinter, changes: Partial<PrinterPaperSettings>) {
    await savePrinterPaper(restaurant.id, printer, changes);
    // The settings belong to the profile, so they are spread over it, and last, so that they win
    // over the old values. New objects are built because React compares state by identity.
    const changed = { ...printer, profile: { ...printer.profile, ...changes } };
    // Matches by identity, so `printer` must be the very object held in `printers`.
    // `drawerPrinter` is, as it was found in that array during the same render.
    setPrinters(printers.map((each) => (each === printer ? changed : each)));
  }

  // Whether `test` exists decides the title, the labels and what a press does. Choosing a drawer
  // printer changes local state alone and so skips `run`. The result box takes `busy` as its sign
  // of a running test: when the operation ends, the text stays and the heading turns to
  // 'Diagnostic result'.
  return (
    <PrintingModal busy={busy} onClose={onClose}>
      <PrintingModalPanel
        insetContent
        title={test ? 'Select printer' : 'Cash drawer connection'}
        subtitle={title}
        closeLabel="Close printer selection"
        busy={busy}
        onClose={onClose}
      >
        <PanelScroll>
          <FramedList>
            {printers.map((printer) => (
              <Touchable
                key={printer.id}
                aria-label={
                  test
                    ? `Send ${title.toLowerCase()} test to ${printer.name}`
                    : `Select ${printer.name} drawer connection`
                }
                disabled={busy}
                onPress={() => (test ? run(() => print(test, printer)) : setDrawerPrinterId(printer.id))}
                style={listStyles.row}
              >
                <PrinterTile />
                <RowTitles
                  title={printer.name}
                  detail={shortConnectionLine(printer.profile)}
                  numberOfLines={1}
                />
              </Touchable>
            ))}
            {printers.length === 0 && (
              <Hint style={listStyles.row}>Add a printer in Printer devices first.</Hint>
            )}
          </FramedList>
          {drawerPrinter && (
            <>
              <Subheading>{drawerPrinter.name}</Subheading>
              <DrawerSettings
                profile={drawerPrinter.profile}
                save={(changes) => saveDrawer(drawerPrinter, changes)}
              />
              <PageButton label="Open cash drawer" action={() => testDrawer(drawerPrinter.profile)} />
            </>
          )}
          {result !== '' && <Result text={result} running={busy} />}
        </PanelScroll>
      </PrintingModalPanel>
    </PrintingModal>
  );
}
