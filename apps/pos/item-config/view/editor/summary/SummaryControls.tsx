/*
 * Draws the rows under the summary's list of changes: the note, the discount if it can be edited,
 * and the total. Each row pairs a label with controls that either open a sheet through the
 * caller's callbacks or clear a value directly through the editor's actions. The amounts come from
 * totals that the caller has already computed, so nothing is priced here beyond formatting.
 */
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { EditorTotals } from '../../../model/editor/editorPricing';
import { editorColors } from '../../editorColors';
import type { Editor } from '../useEditorState';

export interface SummaryControlsProps {
  editor: Editor;
  onEditNote(): void;
  /** Without it there is no discount row. */
  onEditDiscount?(): void;
}

type ControlProps = { label: string; onPress(): void };

/**
 * The label takes up the spare width, which pushes the children to the end of the row.
 */
function ControlRow({ label, children }: { label: string; children: ReactNode }) {
  const styles = useStyles();
  return (
    <View style={[layout.row, styles.row]}>
      <Text color="secondaryText" style={styles.label}>
        {label}
      </Text>
      {children}
    </View>
  );
}

/** Shows a value that a tap edits, or without one invites adding it. */
function SheetOpener({ label, value, onPress }: ControlProps & { value?: string }) {
  // The plus icon goes by whether value is truthy, but the text falls back to the label only when
  // value is null or undefined. Callers therefore pass undefined, not an empty string, when there
  // is nothing to show.
  const { colors } = useTheme();
  const styles = useStyles();
  return (
    <Touchable aria-label={label} onPress={onPress} style={[layout.row, styles.control]}>
      {!value && <PlusIcon size={16} color={colors.iconColor} />}
      <Text weight="medium" numberOfLines={1} style={layout.shrink}>
        {value ?? label}
      </Text>
    </Touchable>
  );
}

/**
 * The hit slop adds 10 on each side of the 20 wide icon, giving a touch area of 40 without
 * enlarging the layout.
 */
function RemoveControl({ label, onPress }: ControlProps) {
  const { colors } = useTheme();
  return (
    <Touchable aria-label={label} hitSlop={10} onPress={onPress}>
      <XCircleIcon size={20} weight="fill" color={colors.secondaryText} />
    </Touchable>
  );
}

/**
 * The total row is dropped only when space is cramped and there is no discount, since the panel's
 * main button shows the same total. With a discount it stays even then, because it carries the
 * struck-out gross total and the only control here that removes the discount.
 */
export function SummaryControls({
  editor,
  totals,
  cramped,
  onEditNote,
  onEditDiscount,
}: SummaryControlsProps & { totals: EditorTotals; cramped: boolean }) {
  const { state, actions, currency } = editor;
  const styles = useStyles();
  const money = (amountMinor: number) => formatMinorCurrency(amountMinor, currency);
  // A discount of 250 minor units becomes a minus sign followed by the formatted 250. Zero gives
  // undefined, which makes the discount row offer adding one and leaves the total without a
  // struck-out price.
  const discount = totals.discountMinor > 0 ? `−${money(totals.discountMinor)}` : undefined;
  // Turns an empty note into undefined, so that SheetOpener shows its "Add note" label and not a
  // plus beside blank text.
  const note = state.note || undefined;

  return (
    <>
      <ControlRow label="Note">
        {note && <RemoveControl label="Remove note" onPress={() => actions.setNote('')} />}
        <SheetOpener label={note ? 'Edit note' : 'Add note'} value={note} onPress={onEditNote} />
      </ControlRow>
      {onEditDiscount && (
        <ControlRow label="Discount">
          <SheetOpener
            label={discount ? 'Edit discount' : 'Add discount'}
            value={discount}
            onPress={onEditDiscount}
          />
        </ControlRow>
      )}
      {(discount !== undefined || !cramped) && (
        <ControlRow label="Total">
          <Text weight="semibold">{money(totals.totalMinor)}</Text>
          {discount && (
            <>
              <Text color="secondaryText" style={styles.struck}>
                {money(totals.grossTotalMinor)}
              </Text>
              <RemoveControl label="Remove discount" onPress={() => actions.setDiscount(null)} />
            </>
          )}
        </ControlRow>
      )}
    </>
  );
}

/**
 * The label never shrinks while the control does, so a long note is cut to one line and leaves the
 * label whole. Stretching the control makes the full height of the row tappable.
 */
const useStyles = themedStyles(({ mode }) => ({
  row: {
    height: 40,
    paddingHorizontal: 16,
    gap: 8,
    borderTopWidth: 1,
    borderColor: editorColors[mode].divider,
  },
  label: { flexGrow: 1, flexShrink: 0, paddingRight: 12 },
  control: { flexShrink: 1, alignSelf: 'stretch', gap: 6 },
  struck: { textDecorationLine: 'line-through' },
}));
