/*
 * Offers the cash drawer settings of one printer: whether it opens when Cash is selected and,
 * unless the printer is built in, which connector pin is used. No choice is kept here. Each goes
 * out through `save` as an operation of the surrounding group, and the controls show what then
 * comes back in `profile`.
 */
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { openCashDrawer } from '../../data/printers/openCashDrawer';
import type { PrinterPaperSettings } from '../../data/printers/savedPrinterStore';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { FramedList } from './lists';
import { useOperations } from './operations';
import { printingChoiceStyle, usePrintingTheme } from './printingTheme';
import { SwitchRow } from './SwitchRow';

/**
 * `as const` types a pin as 2 or 5 and not as any number when it is handed to `save`.
 */
const PINS = [2, 5] as const;

export interface ProfileSettingsProps {
  profile: PrinterProfile;
  /**
   * Receives only the fields that change.
   */
  save(changes: Partial<PrinterPaperSettings>): Promise<unknown>;
}

/**
 * A failed command ends in a notice and not in a rejection, so callers need no catch for it.
 * Success means that the command went out, not that the drawer was seen to open.
 */
export function testDrawer(profile: PrinterProfile): Promise<void> {
  return openCashDrawer(profile).then(
    () => showNotices([{ kind: 'success', title: 'Cash drawer', message: 'Open command sent.' }]),
    (error: unknown) => showLargeFailure('Cash drawer', error, 'Check the drawer before trying again.'),
  );
}

export function DrawerSettings({ profile, save }: ProfileSettingsProps) {
  const { busy, run } = useOperations();
  const theme = usePrintingTheme();
  // A profile without these fields shows the switch off and pin 2 chosen, and nothing is saved
  // until somebody changes them.
  const { drawerAutoOpen = false, drawerPin = 2 } = profile;
  return (
    <>
      <FramedList>
        <SwitchRow
          label="Open drawer when Cash is selected"
          value={drawerAutoOpen}
          save={(on) => save({ drawerAutoOpen: on })}
        >
          Open when Cash is selected
        </SwitchRow>
      </FramedList>
      {profile.transport !== 'builtin' && (
        <View role="radiogroup" aria-label="Cash drawer connector pin" style={[layout.row, styles.pins]}>
          {PINS.map((pin) => (
            <Touchable
              key={pin}
              role="radio"
              aria-checked={pin === drawerPin}
              disabled={busy}
              onPress={() => run(() => save({ drawerPin: pin }))}
              style={[layout.centered, styles.pin, printingChoiceStyle(theme, pin === drawerPin)]}
            >
              <Text>{`Pin ${pin}`}</Text>
            </Touchable>
          ))}
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({ pins: { gap: 12 }, pin: { flex: 1, height: 44 } });
