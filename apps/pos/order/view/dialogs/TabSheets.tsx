import { ItemDiscountEditor } from '@/item-config/view/sheets/ItemDiscountEditor';
import { ItemNoteEditor } from '@/item-config/view/sheets/ItemNoteEditor';
import { useStore } from '@/lib/useStore';
import { showFailure } from '@/ui/notices/showNotices';
import { editOrder } from '../../data/desk/orderEdits';
import { tabDiscountBasis } from '../../model/orderPricing';
import type { DialogProps } from './dialogProps';

export function TabNoteSheet({ desk, onClose }: DialogProps) {
  const note = useStore(desk.state, (state) => state.order.note);
  return (
    <ItemNoteEditor
      visible
      title="Add note to tab"
      initialValue={note}
      onSave={(text) => editOrder(desk, { note: text })}
      onClose={onClose}
    />
  );
}

export function TabDiscountSheet({ desk, currency, onClose }: DialogProps) {
  const { order, menu, campaigns, now } = useStore(desk.state);
  return (
    <ItemDiscountEditor
      visible
      title="Add discount to tab"
      currency={currency}
      initialValue={order.discount}
      {...tabDiscountBasis(order, { menu, campaigns, now })}
      onSave={(discount) => editOrder(desk, { discount })}
      onClose={onClose}
    />
  );
}

export function PromotionCodeSheet({
  desk,
  expectedCode,
  onClose,
}: DialogProps & { expectedCode: string | null }) {
  const currentCode = useStore(desk.state, (state) => state.order.promotionCode);

  function apply(text: string): boolean {
    const promotionCode = text.toUpperCase();
    if (promotionCode === '' || promotionCode === expectedCode) return editOrder(desk, { promotionCode });
    showFailure('Invalid promotion code', 'Check the code and try again.');
    return false;
  }

  return (
    <ItemNoteEditor
      visible
      title="Promotion code"
      placeholder="Enter promotion code"
      saveLabel="Apply"
      initialValue={currentCode}
      onSave={apply}
      onClose={onClose}
    />
  );
}
