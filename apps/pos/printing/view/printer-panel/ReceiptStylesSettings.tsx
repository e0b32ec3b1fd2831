/*
 * Shows the saved receipt styles for kitchen tickets and customer copies, marks the one this
 * printer uses, and offers to use, edit or delete each. Pressing a row stores it in `menu`, which
 * opens a modal with its actions; every action closes that modal before it does its work. Editing
 * is passed up to the parent, while activating and deleting run here behind a busy state. The
 * lists come from `usePrinterStyles`, which reloads them when settings change, so no action
 * updates them by hand.
 */
import { PaletteIcon } from 'phosphor-react-native/src/icons/Palette';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { useState } from 'react';
import { View } from 'react-native';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { type ActionMenuOption, PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { showFailure, showNotices, withdraw } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useBusyAction } from '@/ui/useBusyAction';
import { activateReceiptStyle, deleteReceiptStyle } from '../../data/settings/receiptStyles';
import type { DocumentKind } from '../../model/documents/printDocument';
import { type ReceiptStyle, STYLE_KINDS } from '../../model/receipt/receiptStyle';
import { MutedIcon } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { printingThemes } from '../controls/printingTheme';
import { Hint, Subheading } from '../controls/texts';
import type { EditRequest } from '../receipt-editor/useReceiptDesigns';
import { usePrinterStyles } from './usePrinterStyles';

/**
 * Typed as a full record, so a new document kind will not compile without a heading.
 */
const HEADINGS: Record<DocumentKind, string> = { kitchen: 'Kitchen ticket', receipt: 'Customer copy' };

/**
 * Nothing is deleted here; `onDelete` runs only from the second button.
 */
function askToDelete({ name }: ReceiptStyle, onDelete: () => void) {
  const title = `Delete “${name}”?`;
  // The title doubles as the key for withdrawing the notice, so both uses must share the same
  // string.
  const dismiss = () => withdraw(title);
  showNotices([
    {
      kind: 'info',
      size: 'large',
      title,
      message:
        'This shared style will be deleted. Printers using it will return to their original font-size settings.',
      actions: [
        { label: 'Cancel', onPress: dismiss },
        {
          label: 'Delete',
          onPress() {
            // Withdrawn first, so the question is gone before the deletion starts and cannot be
            // answered again.
            dismiss();
            onDelete();
          },
        },
      ],
    },
  ]);
}

/**
 * The press handler and disabled state pass straight to the touchable. The accessible label
 * carries the "in use" part as well, since an explicit label replaces the text inside for screen
 * readers.
 */
function StyleRow({
  name,
  inUse,
  ...touchable
}: {
  name: string;
  inUse: boolean;
  disabled: boolean;
  onPress(): void;
}) {
  const styles = useStyles();
  return (
    <Touchable
      {...touchable}
      aria-label={inUse ? `${name}, in use` : name}
      accessibilityHint="Show style actions"
      style={[layout.row, styles.row, inUse && styles.rowInUse]}
    >
      <MutedIcon icon={PaletteIcon} />
      <Text weight={inUse ? 'medium' : 'regular'} numberOfLines={1} style={layout.fill}>
        {name}
      </Text>
      {inUse && (
        <Text size={12} color="secondaryText" style={styles.badge}>
          In use
        </Text>
      )}
    </Touchable>
  );
}

interface ReceiptStylesSettingsProps {
  restaurantId: string;
  printerId: string;
  /**
   * Called with a kind alone to create a style, and with kind and style to change an existing one.
   */
  onEdit(request: EditRequest): void;
}

/** The location's receipt styles of both kinds, with the ones that this printer uses. */
export function ReceiptStylesSettings({ restaurantId, printerId, onEdit }: ReceiptStylesSettingsProps) {
  const styles = useStyles();
  // Null until the first read finishes, hence the optional access below.
  const shelves = usePrinterStyles(restaurantId, printerId);
  const { busy, run } = useBusyAction();
  // Locked by either kind of work: an operation elsewhere on the printing page, or a style change
  // started in this section.
  const disabled = useOperations().busy || busy;
  // The style whose actions are open. `Required` rules out the request for a new style, which has
  // nothing to use or delete.
  const [menu, setMenu] = useState<Required<EditRequest> | null>(null);
  // Runs both style changes, so they share one busy state and one failure notice.
  const change = (work: () => Promise<unknown>) => run(work, () => showFailure('Style not updated', null));

  // Builds the menu for one style. "Use" is disabled for the style already active for its kind on
  // this printer; the other kind has its own active style and plays no part.
  function optionsOf({ kind, style }: Required<EditRequest>): ActionMenuOption[] {
    const option = (label: string, act: () => void) => ({
      key: label,
      label,
      // The menu closes before `act`, so the delete question or the editor does not open
      // underneath it.
      onPress() {
        setMenu(null);
        act();
      },
    });
    const activate = () => change(() => activateReceiptStyle(restaurantId, kind, style.id, printerId));
    // Takes no printer id, unlike activation, because the style belongs to the location and
    // disappears for its other printers too.
    const remove = () => change(() => deleteReceiptStyle(restaurantId, kind, style.id));
    return [
      { ...option('Use', activate), disabled: style.id === shelves?.[kind].activeId },
      option('Edit', () => onEdit({ kind, style })),
      { ...option('Delete', () => askToDelete(style, remove)), destructive: true },
    ];
  }

  return (
    <View>
      {STYLE_KINDS.map((kind) => (
        <View key={kind} role="group" aria-label={HEADINGS[kind]} style={styles.block}>
          <View style={[layout.row, styles.header]}>
            <Subheading style={layout.fill}>{HEADINGS[kind]}</Subheading>
            <SettingsActionButton
              compact
              label="New style"
              icon={<MutedIcon icon={PlusIcon} size={14} />}
              disabled={disabled}
              onPress={() => onEdit({ kind })}
            />
          </View>
          {!shelves?.[kind].styles.length && <Hint>No saved styles.</Hint>}
          {shelves?.[kind].styles.map((style) => (
            <StyleRow
              key={style.id}
              name={style.name}
              inUse={style.id === shelves[kind].activeId}
              disabled={disabled}
              onPress={() => setMenu({ kind, style })}
            />
          ))}
        </View>
      ))}
      {menu && (
        <PosModal visible onClose={() => setMenu(null)}>
          <PosActionMenuPanel options={optionsOf(menu)} disabled={disabled} />
        </PosModal>
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors, mode }) => ({
  block: { paddingVertical: 12, borderBottomWidth: 1, borderBottomColor: printingThemes[mode].modalDivider },
  header: { marginBottom: 10 },
  row: { height: 44, gap: 10, paddingHorizontal: 12, borderRadius: 10 },
  rowInUse: { backgroundColor: colors.subtleSurface },
  badge: {
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: 6,
    borderWidth: 1,
    borderColor: colors.mutedIndicator,
  },
}));
