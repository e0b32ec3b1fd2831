/*
 * Lays out the receipt editor: the design controls and a live preview, side by side or stacked,
 * with buttons for a test print and for saving. One hook holds the designs of both receipt kinds,
 * and the controls and the preview read and change them through it. Test prints and saves share
 * one busy action, which locks the controls while either runs. Saving takes two steps, first
 * proposing a name and opening the dialog, then storing the style under the name left in it.
 */
import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { useTill } from '@/session/view/useTill';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { showFailure, showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useBusyAction } from '@/ui/useBusyAction';
import { printDesignProof } from '../../data/set-up/testPrints';
import type { PaperWidth } from '../../model/receipt/receiptLayout';
import { IconButton } from '../controls/buttons';
import { printingThemes } from '../controls/printingTheme';
import { DesignControls } from './DesignControls';
import { DesignPreview } from './DesignPreview';
import { SaveStyleDialog } from './SaveStyleDialog';
import { type EditRequest, useReceiptDesigns } from './useReceiptDesigns';

/**
 * At exactly 760 the preview still gets a width of 306: 760 less 32 of padding, the 410 sidebar
 * and the gap of 12.
 */
const SIDE_BY_SIDE_FROM = 760;

interface ReceiptEditorProps {
  request: EditRequest;
  printerId: string;
  printerWidth: PaperWidth;
  /** What has not been saved is dropped. */
  onClose(): void;
}

/** Designs how one printer prints kitchen tickets and customer copies. Every save makes a new style. */
export function ReceiptEditor({ request, printerId, printerWidth, onClose }: ReceiptEditorProps) {
  const { restaurant } = useTill();
  const styles = useStyles();
  const isWide = useWindowDimensions().width >= SIDE_BY_SIDE_FROM;
  const designs = useReceiptDesigns(restaurant.id, printerId, request);
  const { busy, run } = useBusyAction();
  const [isNaming, setNaming] = useState(false);
  // A failed load also ends up as loaded, with default designs, so the controls unlock then too.
  const disabled = busy || !designs.loaded;

  // Prints the shown kind with the design as it stands, saved or not. The name in the success
  // notice comes from the print call's result.
  function testPrint() {
    const print = async () => {
      const { name } = await printDesignProof(restaurant, printerId, designs.kind, designs.history.present);
      showNotices([{ kind: 'success', title: 'Receipt printed', message: `Sent to ${name}.` }]);
    };
    void run(print, (error) =>
      showLargeFailure('Test print failed', error, 'Check Print jobs before retrying.'),
    );
  }

  // The name is proposed first so that the dialog opens with one filled in, ready to save.
  function startSaving() {
    designs.proposeName();
    setNaming(true);
  }

  // The dialog closes only when the save succeeds. After a failure it stays open with the typed
  // name, so the user can try again.
  function save() {
    void run(
      () => designs.save().then(() => setNaming(false)),
      (error) => showFailure('Design not saved', error),
    );
  }

  // A close request from the modal itself is ignored while busy, so the editor can't go away in
  // the middle of a save or test print. The back button is locked during loading as well.
  return (
    <PosModal visible custom onClose={() => busy || onClose()}>
      <View style={[styles.screen, isWide && styles.sideBySide]}>
        <View style={[styles.sidebar, isWide ? styles.besidePreview : styles.abovePreview]}>
          <View style={[layout.row, styles.header]}>
            <IconButton
              label="Go back"
              icon={CaretLeftIcon}
              disabled={disabled}
              onPress={onClose}
              style={styles.round}
            />
            <Text role="heading" weight="medium" style={layout.fill}>
              Receipt editor
            </Text>
            <IconButton
              label="Test print"
              icon={PrinterIcon}
              disabled={disabled}
              onPress={testPrint}
              style={styles.round}
            />
          </View>
          <DesignControls
            design={designs.history.present}
            change={designs.change}
            onPreset={designs.applyPreset}
            disabled={disabled}
          />
          <View style={styles.footer}>
            <PrimaryButton
              centered
              showArrow={false}
              fontSize={15}
              label="Save as new style"
              disabled={disabled}
              onPress={startSaving}
            />
          </View>
        </View>
        <View style={styles.preview}>
          {designs.loaded ? (
            <DesignPreview designs={designs} printerWidth={printerWidth} disabled={disabled} />
          ) : (
            <LoadingIndicator style={layout.fill} />
          )}
        </View>
      </View>
      {isNaming && (
        <SaveStyleDialog
          name={designs.name}
          onNameChange={designs.setName}
          busy={busy}
          onSave={save}
          onClose={() => setNaming(false)}
        />
      )}
      <SessionToastStack />
    </PosModal>
  );
}

/**
 * The sidebar has a fixed width beside the preview and just under half the height above it, and
 * the preview takes what is left.
 */
const useStyles = themedStyles(({ colors, mode }) => {
  const { surface, border, iconSurface } = printingThemes[mode];
  return {
    screen: {
      flex: 1,
      alignSelf: 'stretch',
      gap: 12,
      padding: 16,
      paddingTop: 28,
      backgroundColor: colors.background,
    },
    sideBySide: { flexDirection: 'row' },
    sidebar: { borderRadius: 20, borderWidth: 1, borderColor: border, backgroundColor: surface },
    besidePreview: { width: 410 },
    abovePreview: { height: '48%' },
    header: { height: 60, gap: 12, paddingHorizontal: 12 },
    round: { width: 35, height: 35, borderRadius: FULLY_ROUNDED, backgroundColor: iconSurface },
    footer: { padding: 12 },
    preview: { flex: 1, borderRadius: 20, overflow: 'hidden', backgroundColor: colors.subtleSurface },
  };
});
