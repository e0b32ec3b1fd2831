/*
 * Holds what the header and the rows must share to stay aligned: the style that gives a cell its
 * column's width, and the checkbox cell before the columns.
 */
import { StyleSheet, type ViewStyle } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Checkbox } from '@/ui/inputs/Checkbox';
import { layout } from '@/ui/layout';
import { CHECKBOX_WIDTH, type TableLayout } from '../../model/list/columns';

/** The same in the header and in the rows. Without gaps between them, cells keep their own distance. */
export function cellStyle({ id, width }: TableLayout['columns'][number], { gap }: TableLayout): ViewStyle {
  // With a gap of 0, a cell keeps 12 free at its right, taken from its own width; with a gap of 16
  // it needs none. The createdAt cell is set against its right edge and gets no padding.
  const placing =
    id === 'createdAt' ? ({ justifyContent: 'flex-end' } as const) : { paddingRight: gap ? 0 : 12 };
  return { ...layout.row, ...placing, width, alignSelf: 'stretch' };
}

interface CheckboxCellProps {
  label: string;
  selected: boolean;
  onPress(): void;
}

export function CheckboxCell({ label, selected, onPress }: CheckboxCellProps) {
  return (
    <Touchable
      role="checkbox"
      aria-label={label}
      aria-checked={selected}
      onPress={onPress}
      style={styles.cell}
    >
      <Checkbox selected={selected} size={22.5} />
    </Touchable>
  );
}

const styles = StyleSheet.create({ cell: { ...layout.centered, width: CHECKBOX_WIDTH, height: 45 } });
