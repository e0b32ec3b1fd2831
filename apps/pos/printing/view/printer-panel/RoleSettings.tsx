/*
 * Switches for what a printer prints and what it prints unprompted for online orders. A role is on
 * when `printer.roles` has an entry for it, and that entry also holds the excluded print types and
 * the online choice. Every switch writes to the stored roles and then calls `changed`, so the
 * displayed values come from refreshed data. Which roles are unfolded is kept in the devices
 * state, not in these components.
 */
import { CaretDownIcon } from 'phosphor-react-native/src/icons/CaretDown';
import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import {
  getProfile,
  setPrinterOnlineAutomatic,
  setPrinterPrintType,
  setPrinterRole,
} from '../../data/printers/printerRoles';
import type { ListedPrinter } from '../../data/set-up/printerOverview';
import { type PrinterRole, printTypeOptions } from '../../model/printers/printerProfile';
import { FramedList, MutedIcon } from '../controls/lists';
import { SwitchRow } from '../controls/SwitchRow';
import { Hint } from '../controls/texts';
import type { PrinterDevicesState } from '../devices/usePrinterDevices';

type RoleRow = {
  role: PrinterRole;
  label: string;
  /**
   * Without this list a role has no fold-out and shows a plain switch, as the Z-day report does.
   */
  printTypes?: readonly (typeof printTypeOptions)[number][];
};

/**
 * Kitchen tickets leave out `summary` and `qr`, so those two can be switched for customer copies
 * only.
 */
const ROLE_ROWS: RoleRow[] = [
  { role: 'receipt', label: 'Print customer copies', printTypes: printTypeOptions },
  {
    role: 'kitchen',
    label: 'Print kitchen tickets',
    printTypes: printTypeOptions.filter(({ value }) => value !== 'summary' && value !== 'qr'),
  },
  { role: 'z-report', label: 'Print Z-day reports' },
];

/**
 * Z-day reports are missing because they do not come from an order.
 */
const ONLINE_ROWS = [
  { role: 'kitchen', label: 'Auto-print kitchen tickets on order' },
  { role: 'receipt', label: 'Auto-print customer copy on order' },
] as const;

interface RoleSettingsProps {
  printer: ListedPrinter;
  devices: PrinterDevicesState;
}

/**
 * The print types appear only when the role is both assigned and unfolded. They are stored as
 * exclusions: with no list every type is on, and with `['qr']` only that switch is off.
 */
function Role({ role, label, printTypes, printer, devices }: RoleRow & RoleSettingsProps) {
  const { restaurantId, changed } = devices;
  // Undefined means that this printer does not have the role.
  const served = printer.roles[role];
  const isExpanded = devices.expandedRoles[role] === true;

  // Reads the role's present profile before writing. If one exists with `autoPrint` false, the
  // newcomer gets false too; if none has a value, kitchen starts with true and the other roles
  // with false.
  async function assign(on: boolean) {
    // Printing after a payment is one setting for the whole role, which a newcomer takes over.
    const autoPrint = (await getProfile(restaurantId, role))?.autoPrint ?? role === 'kitchen';
    // Only `autoPrint` is replaced in the copy; the rest is this printer's own profile. The same
    // call assigns and unassigns, depending on `on`.
    await setPrinterRole(restaurantId, role, { ...printer.profile, autoPrint }, on);
    await changed();
  }

  return (
    <>
      <SwitchRow label={label} value={served !== undefined} save={assign}>
        {printTypes && (
          <Touchable
            aria-expanded={isExpanded}
            disabled={devices.operations.busy}
            hitSlop={10}
            onPress={() => devices.toggleRole(role)}
            style={[layout.row, styles.header]}
          >
            <Text>{label}</Text>
            <MutedIcon icon={isExpanded ? CaretDownIcon : CaretRightIcon} size={14} />
          </Touchable>
        )}
      </SwitchRow>
      {served && isExpanded && (
        <View style={styles.printTypes}>
          {printTypes?.map((type) => (
            <SwitchRow
              key={type.value}
              label={`${label}: ${type.label}`}
              value={!served.excludedPrintTypes?.includes(type.value)}
              save={(on) =>
                setPrinterPrintType(restaurantId, role, printer.profile, type.value, on).then(changed)
              }
            >
              {type.label}
            </SwitchRow>
          ))}
        </View>
      )}
    </>
  );
}

/** What a printer prints, and which online orders' documents it prints by itself. */
export function RoleSettings({ printer, devices }: RoleSettingsProps) {
  // The online switches are disabled and shown as off until the printer has the matching role.
  return (
    <>
      <FramedList>
        {ROLE_ROWS.map((row) => (
          <Role key={row.role} {...row} printer={printer} devices={devices} />
        ))}
      </FramedList>
      <Hint>Choose what this printer can print. Multiple printers can print the same documents.</Hint>
      <FramedList>
        {ONLINE_ROWS.map(({ role, label }) => {
          // Without a stored online choice, an assigned kitchen role counts as on and an assigned
          // receipt role as off.
          const served = printer.roles[role];
          return (
            <SwitchRow
              key={role}
              label={label}
              value={served !== undefined && (served.autoPrintOnline ?? role === 'kitchen')}
              disabled={!served}
              save={(on) =>
                setPrinterOnlineAutomatic(devices.restaurantId, role, printer.profile, on).then(
                  devices.changed,
                )
              }
            />
          );
        })}
      </FramedList>
    </>
  );
}

const styles = StyleSheet.create({
  header: { flex: 1, alignSelf: 'stretch', gap: 8 },
  printTypes: { paddingLeft: 16 },
});
