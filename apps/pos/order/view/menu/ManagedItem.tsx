import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { getItemViews, type ItemView } from '@/menu/model/menuViews';
import type { MenuServices } from '@/menu/view/useLiveMenu';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { ItemAdmin } from './admin/ItemAdmin';

interface ManagedItemProps {
  item: ItemView;
  /** Null while the grid shows a deal. */
  categoryId: string | null;
  snapshot: MenuSnapshot;
  services: MenuServices;
  onArranging(): void;
  onClose(): void;
}

/** The menu of a long-pressed card, with what its choices do on this screen. */
export function ManagedItem({
  item,
  categoryId,
  snapshot,
  services,
  onArranging,
  onClose,
}: ManagedItemProps) {
  const itemsById = configurableItemsOf(snapshot);

  function toggleAvailability() {
    onClose();
    services.availability.toggleItemAvailability(item).catch((error: unknown) => {
      showFailure('Availability not changed', error, 'The item availability could not be changed.');
    });
  }

  function arrange() {
    if (!categoryId) {
      showNotices([
        { kind: 'info', title: 'Arrange a category', message: 'Select a category to arrange items.' },
      ]);
      onClose();
    } else if (
      services.arrange.openArrangeView(categoryId, getItemViews(snapshot, categoryId, itemsById), item.id)
    ) {
      onArranging();
      onClose();
    }
  }

  return (
    <ItemAdmin
      menu={services.menu}
      item={item}
      configurable={itemsById.get(item.id)}
      onAvailabilityToggle={toggleAvailability}
      onArrange={arrange}
      onClose={onClose}
    />
  );
}
