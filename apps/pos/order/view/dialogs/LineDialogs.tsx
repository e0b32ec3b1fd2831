import { ItemDiscountEditor } from '@/item-config/view/sheets/ItemDiscountEditor';
import { TweakModal } from '@/item-config/view/TweakModal';
import { useStore } from '@/lib/useStore';
import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import { lineDiscountTotals } from '@/tabs/model/orderLines';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import {
  addItemToTab,
  editLine,
  removeTabItem,
  saveTabItemDiscount,
  setTabItemQuantity,
  toggleTabItemExpedite,
} from '../../data/desk/orderEdits';
import type { DialogProps } from './dialogProps';
import { editTabItem, type OrderDialog } from './orderDialogs';
import { TabItemQuantityModal } from './TabItemQuantityModal';

type LineProps = DialogProps & { line: TabDraftItem };

function LineMenu({ desk, dialogs, line, onClose }: LineProps) {
  const option = (key: string, label: string, act: () => void) => ({
    key,
    label,
    onPress() {
      onClose();
      act();
    },
  });
  const options = [
    option('edit', 'Edit order item', () => editTabItem(desk, dialogs, line)),
    option('discount', 'Add discount', () => dialogs.set({ kind: 'lineDiscount', lineId: line.id })),
    option('rush', line.expedited ? 'Remove rush' : 'Rush item', () => toggleTabItemExpedite(desk, line.id)),
    { ...option('delete', 'Delete item', () => removeTabItem(desk, line.id)), destructive: true },
  ];
  return (
    <PosModal visible onClose={onClose}>
      <PosActionMenuPanel options={options} />
    </PosModal>
  );
}

/** The menu, the quantity or the discount of one held line, which has no campaign discount in it. */
export function LineDialog({
  dialog,
  ...props
}: DialogProps & { dialog: Extract<OrderDialog, { lineId: string }> }) {
  const { desk, currency, onClose } = props;
  const line = useStore(desk.state, (state) => state.order.lines.find(({ id }) => id === dialog.lineId));
  if (!line) return null;

  switch (dialog.kind) {
    case 'lineMenu':
      return <LineMenu {...props} line={line} />;
    case 'quantity':
      return (
        <TabItemQuantityModal
          visible
          quantity={line.quantity}
          onQuantityChange={(quantity) => setTabItemQuantity(desk, line.id, quantity)}
          onRemove={() => removeTabItem(desk, line.id)}
          onClose={onClose}
        />
      );
    case 'lineDiscount':
      return (
        <ItemDiscountEditor
          visible
          title={`Add discount to ${line.title}`}
          currency={currency}
          initialValue={line.discount ?? null}
          {...lineDiscountTotals(line)}
          onSave={(discount) => saveTabItemDiscount(desk, line.id, discount)}
          onClose={onClose}
        />
      );
  }
}

export function ItemEditorDialog(
  props: DialogProps & { dialog: Extract<OrderDialog, { kind: 'itemEditor' }> },
) {
  const { desk, currency, onClose } = props;
  const { line } = props.dialog;
  const menu = useStore(desk.state, (state) => state.menu);
  if (!menu) return null;
  const itemsById = configurableItemsOf(menu);
  // As the menu has it now, for its price and for what is in stock.
  const item = itemsById.get(props.dialog.item.id) ?? props.dialog.item;

  function saveConfiguredTabItem(configured: TabDraftItem) {
    if (line) return editLine(desk, line.id, () => configured);
    return addItemToTab(desk, configured);
  }

  return (
    <TweakModal
      visible
      item={item}
      itemsById={itemsById}
      currency={currency}
      initialDraft={line}
      onAdd={saveConfiguredTabItem}
      onRemove={line && (() => removeTabItem(desk, line.id))}
      onClose={onClose}
    />
  );
}
