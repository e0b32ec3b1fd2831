/*
 * Draws the rows of the printer lists, for printers just found as well as saved ones. The plain
 * row shows the name and connection and cannot be pressed while an operation runs. The saved row
 * wraps it and passes in, as children, icons for the roles the printer serves and for the state of
 * its link. Neither row keeps state of its own.
 */
import { BluetoothIcon } from 'phosphor-react-native/src/icons/Bluetooth';
import { BluetoothSlashIcon } from 'phosphor-react-native/src/icons/BluetoothSlash';
import { ChartBarIcon } from 'phosphor-react-native/src/icons/ChartBar';
import { ChefHatIcon } from 'phosphor-react-native/src/icons/ChefHat';
import { NetworkIcon } from 'phosphor-react-native/src/icons/Network';
import { NetworkSlashIcon } from 'phosphor-react-native/src/icons/NetworkSlash';
import { UsersThreeIcon } from 'phosphor-react-native/src/icons/UsersThree';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { useTheme } from '@/ui/theme/useTheme';
import type { ListedPrinter } from '../../data/set-up/printerOverview';
import { connectionLine } from '../../model/printers/connectionLine';
import { listStyles, MutedIcon, PrinterTile, RowTitles } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { usePrintingTheme } from '../controls/printingTheme';

/**
 * The order here is that of the icons and of their spoken label. `as const` keeps each role a
 * literal type, so that it can index a printer's `roles`.
 */
const ROLE_MARKS = [
  { role: 'receipt', label: 'Customer copies', icon: UsersThreeIcon },
  { role: 'kitchen', label: 'Kitchen tickets', icon: ChefHatIcon },
  { role: 'z-report', label: 'Z-day reports', icon: ChartBarIcon },
] as const;

const BLUETOOTH_LINK = { up: BluetoothIcon, down: BluetoothSlashIcon };
const WIRED_LINK = { up: NetworkIcon, down: NetworkSlashIcon };

interface PrinterRowProps {
  name: string;
  connection: string;
  /**
   * Left undefined for a printer found by a scan; a saved one passes its current state.
   */
  connected?: boolean;
  onPress(): void;
  children?: ReactNode;
}

export function PrinterRow({ name, connection, connected, onPress, children }: PrinterRowProps) {
  const { busy } = useOperations();
  return (
    <Touchable aria-label={name} disabled={busy} onPress={onPress} style={listStyles.row}>
      <PrinterTile connected={connected} />
      <RowTitles title={name} detail={connection} numberOfLines={1} />
      {children}
    </Touchable>
  );
}

export function SavedPrinterRow({ printer, onPress }: { printer: ListedPrinter; onPress(): void }) {
  const { colors } = useTheme();
  const { success } = usePrintingTheme();
  const { name, profile, connected, roles } = printer;
  // With receipt and z-report set and kitchen not, two marks remain and the label reads 'Customer
  // copies, Z-day reports'. With none, the whole group is left out, so no image without a name is
  // announced.
  const served = ROLE_MARKS.filter(({ role }) => roles[role]);
  // Every transport but Bluetooth takes the wired pair, built-in printers included. A disconnected
  // Bluetooth printer thus gets `BLUETOOTH_LINK.down`. The capital letter in `LinkIcon` is needed,
  // as JSX reads a lowercase tag as a built-in element.
  const LinkIcon = (profile.transport === 'bluetooth' ? BLUETOOTH_LINK : WIRED_LINK)[
    connected ? 'up' : 'down'
  ];
  return (
    <PrinterRow name={name} connection={connectionLine(profile)} connected={connected} onPress={onPress}>
      {served.length > 0 && (
        <View role="img" aria-label={served.map(({ label }) => label).join(', ')} style={styles.roles}>
          {served.map(({ role, icon }) => (
            <MutedIcon key={role} icon={icon} />
          ))}
        </View>
      )}
      <LinkIcon size={20} color={connected ? success : colors.secondaryText} />
    </PrinterRow>
  );
}

/**
 * `row-reverse` puts the first mark at the right end, next to the link icon, while the spoken
 * label keeps the order of `ROLE_MARKS`.
 */
const styles = StyleSheet.create({ roles: { flexDirection: 'row-reverse', gap: 10, marginRight: 8 } });
