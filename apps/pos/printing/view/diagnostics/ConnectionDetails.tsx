/*
 * Shows on request which devices the native printer module lists, with their interfaces and
 * whether each is supported. One state serves as both the list and the open flag: null is closed,
 * and an array, even an empty one, is open. Each opening asks the module again and closing drops
 * the answer, so an open list does not follow later changes.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { requirePrinterModule } from '../../data/printers/nativePrinter';
import type { PrinterDevice } from '../../model/printers/printerDevice';
import { Caret, FramedList, listStyles, RowTitles } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { usePrintingTheme } from '../controls/printingTheme';
import { Hint } from '../controls/texts';

/** What the native module saw when the list was opened. */
export function ConnectionDetails() {
  const { busy, run } = useOperations();
  const { link } = usePrintingTheme();
  const [devices, setDevices] = useState<PrinterDevice[] | null>(null);
  // Nothing is set until the module has answered, so a failed call leaves the list closed and the
  // rejection goes to `run`. An empty array is truthy, so a press on an open list without devices
  // still closes it, with no call to the module.
  const toggle = async () => setDevices(devices ? null : await requirePrinterModule().list());

  return (
    <>
      <Touchable
        aria-expanded={devices !== null}
        disabled={busy}
        onPress={() => run(toggle)}
        style={[layout.row, styles.disclosure]}
      >
        <Text size={14} weight="medium" color={link}>
          Connection details
        </Text>
        <Caret open={devices !== null} color={link} />
      </Touchable>
      {devices && (
        <FramedList>
          {devices.map(({ id, label, interfaceClasses, supported }) => (
            <View key={id} style={listStyles.row}>
              <RowTitles title={label} detail={`Interfaces: ${interfaceClasses || 'none'}`} />
              <Hint>{supported ? 'Printer' : 'Unsupported'}</Hint>
            </View>
          ))}
          {devices.length === 0 && <Hint style={listStyles.row}>No USB devices detected.</Hint>}
        </FramedList>
      )}
    </>
  );
}

/**
 * `flex-start` keeps the pressable area as wide as its content instead of the full section.
 */
const styles = StyleSheet.create({ disclosure: { alignSelf: 'flex-start', height: 40, gap: 6 } });
