/*
 * Shows the menu picked in the toolbar as a modal: a date picker, or a list of choices for
 * statuses, payment methods or columns. The filter menus send a patch to the lists, and the column
 * menu reports to the owner of the hidden columns. Both ways close the modal after applying.
 */
import { StyleSheet } from 'react-native';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import type { TransactionLists } from '../../data/list/transactionLists';
import { type ColumnId, HIDEABLE_COLUMNS } from '../../model/list/columns';
import type { TabFilters, TabState } from '../../model/list/tabState';
import { sentenceCase, titleCase } from '../../model/transactionText';
import { SelectionMenu } from '../controls/SelectionMenu';
import { TransactionDatePicker } from '../controls/TransactionDatePicker';

export type MenuId = 'status' | 'payment' | 'date' | 'view';

export interface ToolbarContent {
  lists: TransactionLists;
  shown: TabState;
  hiddenColumns: readonly ColumnId[];
  onHiddenColumns(hidden: ColumnId[]): void;
}

interface ToolbarMenuProps extends ToolbarContent {
  menu: MenuId;
  onClose(): void;
}

/**
 * Turns hidden columns into visible ones and back. If A, B and C can be hidden, hidden B gives A
 * and C, and those give B again. The result follows the order of HIDEABLE_COLUMNS, and other ids
 * drop out.
 */
const columnsOtherThan = (ids: readonly ColumnId[]) =>
  HIDEABLE_COLUMNS.map(({ id }) => id).filter((id) => !ids.includes(id));

function MenuPanel({ menu, lists, shown, hiddenColumns, onHiddenColumns, onClose }: ToolbarMenuProps) {
  const { filters } = shown;
  // The patch carries just the filter that was edited, so one menu does not overwrite what another
  // has set.
  function apply(patch: Partial<TabFilters>) {
    lists.filter(patch);
    onClose();
  }

  switch (menu) {
    case 'date':
      return (
        <PosModalPanel style={styles.dates}>
          <TransactionDatePicker
            {...filters.dates}
            onApply={(dates) => apply({ dates })}
            onCancel={onClose}
          />
        </PosModalPanel>
      );
    // The options come from the shown tab, so they can differ between tabs. Ids are what gets
    // applied; the title is just their readable form.
    case 'status':
      return (
        <SelectionMenu
          title="Status"
          options={shown.statusOptions.map((id) => ({ id, title: sentenceCase(id) }))}
          applied={filters.statuses}
          onApply={(statuses) => apply({ statuses })}
        />
      );
    case 'payment':
      return (
        <SelectionMenu
          title="Payment method"
          options={shown.paymentMethodOptions.map((id) => ({ id, title: titleCase(id) }))}
          applied={filters.paymentMethods}
          onApply={(paymentMethods) => apply({ paymentMethods })}
        />
      );
    case 'view':
      return (
        <SelectionMenu<ColumnId>
          title="View columns"
          options={HIDEABLE_COLUMNS}
          applied={columnsOtherThan(hiddenColumns)}
          onApply={(visible) => {
            // Ticked means visible in the menu, while the state stores what is hidden, hence the
            // conversion on the way in and again here.
            onHiddenColumns(columnsOtherThan(visible));
            onClose();
          }}
        />
      );
  }
}

/**
 * Mounted while a menu is open, so visible is constant. The toast stack is placed inside the modal
 * so that toasts show with it and not behind it.
 */
export function ToolbarMenu(props: ToolbarMenuProps) {
  return (
    <PosModal visible onClose={props.onClose}>
      <MenuPanel {...props} />
      <SessionToastStack />
    </PosModal>
  );
}

const styles = StyleSheet.create({ dates: { width: 560, maxWidth: '95%' } });
