/*
 * Shows a short piece of connection advice under a link that opens the full guide in a modal.
 * Whether the guide is open is the only state here, and the modal is mounted only meanwhile, so it
 * starts from the top each time.
 */
import { InfoIcon } from 'phosphor-react-native/src/icons/Info';
import { useState } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Text } from '@/ui/Text';
import { useOperations } from '../controls/operations';
import { PanelScroll, PrintingModal, PrintingModalPanel } from '../controls/PrintingModalPanel';
import { usePrintingTheme } from '../controls/printingTheme';
import { Hint } from '../controls/texts';

/**
 * Each paragraph also serves as its React key, so no two may be the same.
 */
const GUIDE = [
  'Built-in: on a SUNMI device, choose Scan for printers → Built-in printer. No USB or Bluetooth pairing is needed.',
  'USB: power on the printer, connect a data cable to the POS and choose Scan USB.',
  'Bluetooth: put your ESC/POS Bluetooth Classic printer in pairing mode, choose Scan for printers → Bluetooth, select your printer and accept Android’s pairing prompt. Allow Nearby devices access if asked.',
  'Select and name your printer, then assign copies or tickets. BLE-only printers are not supported yet. Use only one connection per physical printer to avoid duplicate copies. Bluetooth connects when selected or when printing; a saved pairing alone does not mean connected.',
];

/**
 * `alignSelf` keeps the touchable as wide as its icon and text, where it would otherwise stretch
 * across the page. `as const` keeps the values narrow enough to pass as a style.
 */
const LINK = {
  flexDirection: 'row',
  alignItems: 'center',
  gap: 5,
  alignSelf: 'flex-start',
  paddingVertical: 4,
} as const;

export function GuideLine() {
  // An operation only prevents opening the guide. One that is already open can still be closed,
  // since neither the modal nor its panel is given `busy`.
  const { busy } = useOperations();
  const { link } = usePrintingTheme();
  const [isOpen, setOpen] = useState(false);
  // Serves both the modal's own request to close and the panel's button.
  const close = () => setOpen(false);
  return (
    <View>
      <Touchable
        aria-label="Connection guide"
        disabled={busy}
        hitSlop={10}
        onPress={() => setOpen(true)}
        style={LINK}
      >
        <InfoIcon size={15} color={link} />
        <Hint weight="medium" color={link}>
          Connection guide
        </Hint>
      </Touchable>
      <Hint>Choose Built-in printer for SUNMI, connect via USB, or scan for a Bluetooth printer.</Hint>
      {isOpen && (
        <PrintingModal onClose={close}>
          <PrintingModalPanel insetContent title="Connection guide" onClose={close}>
            <PanelScroll>
              {GUIDE.map((paragraph) => (
                <Text key={paragraph} size={14} lineHeight={21}>
                  {paragraph}
                </Text>
              ))}
            </PanelScroll>
          </PrintingModalPanel>
        </PrintingModal>
      )}
    </View>
  );
}
