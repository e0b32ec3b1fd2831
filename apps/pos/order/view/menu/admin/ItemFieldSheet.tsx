import { ItemNoteEditor } from '@/item-config/view/sheets/ItemNoteEditor';
import type { LiveMenu } from '@/menu/data/liveMenu';
import { updatePosItemDetails } from '@/menu/data/posItemAdmin';
import { type ItemField, parseItemEdit, withEditedItem } from '@/menu/model/itemEdit';
import type { ItemView } from '@/menu/model/menuViews';
import { showFailure } from '@/ui/notices/showNotices';
import { useBusyAction } from '@/ui/useBusyAction';

const FAILURE_TITLES = { name: 'Could not edit name', price: 'Could not edit price' };

export type ItemEditTarget = { field: ItemField; variation?: { id: string; priceMinor: number } };

interface ItemFieldSheetProps extends ItemEditTarget {
  menu: LiveMenu;
  item: ItemView;
  onClose(): void;
}

/** Edits an item's name or price. The card changes only once the backend has confirmed. */
export function ItemFieldSheet({ menu, item, field, variation, onClose }: ItemFieldSheetProps) {
  const { busy, run } = useBusyAction();

  async function saveItemField(text: string): Promise<boolean> {
    let isSaved = false;
    await run(
      async () => {
        const row = await updatePosItemDetails(
          menu.restaurantId,
          item.id,
          field,
          parseItemEdit(field, text),
          variation?.id,
        );
        menu.patch((snapshot) => withEditedItem(snapshot, row));
        isSaved = true;
      },
      (error) => showFailure(FAILURE_TITLES[field], error),
    );
    return isSaved;
  }

  const sheet = { visible: true, saveLabel: 'Save', busy, onSave: saveItemField, onClose };
  if (field === 'name')
    return <ItemNoteEditor {...sheet} title="Edit name" placeholder="Item name" initialValue={item.title} />;
  const price = ((variation ?? item).priceMinor / 100).toFixed(2);
  return (
    <ItemNoteEditor
      {...sheet}
      title="Edit price"
      placeholder="0.00"
      keyboardType="decimal-pad"
      initialValue={price}
    />
  );
}
